#pragma once

#include <optional>
#include <vector>

#include "host/nullObject.h"

class Model;
struct Vec3;

// Keeps the characters of a scene from walking through each other.
class ForceField : public HostObject {
 public:
  explicit ForceField(Sweep* sweep) : HostObject(sweep) {}
  static ForceField& Null() { return FreshNull<ForceField>(); }

  void AddCharacter(const Ref<Model>& model);
  void RemoveCharacter(const Ref<Model>& model);

  // Where a model that steps from `from` to `to` comes to stand, none if the step needs no
  // correction. `size` is the width of characters without body spheres. Without `bodies` only the
  // world would count, and its walls belong to the walk grid: always none. With `noFix` bodies that
  // the model already stands in do not count.
  std::optional<Vec3> Resolve(const Ref<Model>& model, const Vec3& from, const Vec3& to,
                              double size, bool bodies, bool noFix = false) const;

 private:
  bool IsContained() const override { return false; }

  struct Character {
    Ref<Model> model;
    mutable double reach = 0;  // of its body spheres from its place, at scale 1; 0 = not known
  };

  std::vector<Character> m_Characters;  // in order of joining
};
