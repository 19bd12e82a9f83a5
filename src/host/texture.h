#pragma once

#include <vector>

#include "core/vec.h"
#include "host/hostObject.h"

// A picture that is made while the game runs: a render target, a plane of a video, a portrait.
class Texture : public HostObject {
 public:
  enum class Format { RGBA8, RGB8, RGB16F, D24S8, R8 };

  Texture(Sweep* sweep, int width, int height, Format format)
      : HostObject(sweep), width(width), height(height), format(format) {}
  static Texture& Null() {
    static Texture null(nullptr, 0, 0, Format::RGBA8);
    return null;
  }

  const int width;
  const int height;
  const Format format;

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

  ModelTexture(Sweep* sweep, int width, int height, Lens lens)
      : Texture(sweep, width, height, Format::RGBA8), lens(lens) {}
  static ModelTexture& Null() {
    static ModelTexture null(nullptr, 0, 0, {});
    return null;
  }

  void LookAt(const CameraPose& pose);
  void AddModel(const Hold<HostObject>& model);
  void Clear() { m_Models.clear(); }

  const Lens lens;
  const CameraPose& Pose() const { return m_Pose; }
  const std::vector<Hold<HostObject>>& Models() const { return m_Models; }

 private:
  CameraPose m_Pose;
  std::vector<Hold<HostObject>> m_Models;
};
