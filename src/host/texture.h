#pragma once

#include <cstdint>
#include <vector>

#include "core/vec.h"
#include "host/nullObject.h"

// A picture that is made while the game runs: a render target, a plane of a video, a portrait.
class Texture : public HostObject {
 public:
  enum class Format { RGBA8, RGB8, RGB16F, D24S8, R8 };

  explicit Texture(Sweep* sweep, int width = 0, int height = 0, Format format = Format::RGBA8)
      : HostObject(sweep), width(width), height(height), format(format) {}
  static Texture& Null() { return FreshNull<Texture>(); }

  const int width;
  const int height;
  const Format format;
  std::vector<std::uint8_t> pixels;  // of a plane, once a film has begun; row by row

 protected:
  bool IsContained() const override { return false; }
};

struct CameraPose {
  Vec3 eye;
  Vec3 target;
  Vec3 up{0, 1, 0};
};

// Shows models of its own through a camera of its own. It keeps them until it is cleared or freed.
class ModelTexture : public Texture {
 public:
  struct Lens {
    double fov;  // degrees
    double nearest;
    double farthest;
  };

  explicit ModelTexture(Sweep* sweep, int width = 0, int height = 0, Lens lens = {})
      : Texture(sweep, width, height), lens(lens) {}
  static ModelTexture& Null() { return FreshNull<ModelTexture>(); }

  void LookAt(const CameraPose& pose) { m_Pose = pose; }
  void AddModel(const Hold<HostObject>& model) {
    if (!IsNull()) m_Models.push_back(model);
  }
  void Clear() { m_Models.clear(); }

  const Lens lens;
  const CameraPose& Pose() const { return m_Pose; }
  const std::vector<Hold<HostObject>>& Models() const { return m_Models; }

 protected:
  void LetGo() override { Clear(); }

 private:
  CameraPose m_Pose;
  std::vector<Hold<HostObject>> m_Models;
};
