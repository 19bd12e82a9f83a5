#pragma once

#include <array>
#include <cstdint>
#include <list>
#include <optional>
#include <string>
#include <vector>

#include "core/nameMap.h"
#include "host/texture.h"

// Rendering switches. All of it is only recorded, and nothing waits for any of it. The window obeys
// the stages that draw nodes, "xray1" and "screen_gray", and those that `desktop/lens` works out.
class Render {
 public:
  // What a stage draws, as bits.
  enum NodeType : unsigned { Entity = 1, Actor = 2, Primitive = 4, Effect = 8, AllNodes = 15 };

  struct Stage {
    enum class Kind { Main, Post, Node, Shadow, Distortion };

    Name name;
    Kind kind = Kind::Post;
    int order = 0;  // low ones draw first
    bool active = false;
    std::optional<std::uint32_t> clearColor;  // 0xRRGGBBAA
    std::optional<double> clearDepth;
    std::optional<int> clearStencil;
    unsigned nodes = AllNodes;
    bool depthBias = false;
    Name material;
    NameMap<std::array<double, 4>> values;  // of the material
    std::array<Hold<Texture>, 2> inputs;
    Hold<Texture> color;  // none = the screen
    Hold<Texture> depth;
  };

  // Colour targets that the stages of a chain take in turn.
  class Ring {
   public:
    void Add(Hold<Texture> target) { m_Targets.push_back(std::move(target)); }
    void Clear();
    Hold<Texture> Next();
    void Reset() { m_Next = 0; }

   private:
    std::vector<Hold<Texture>> m_Targets;
    std::size_t m_Next = 0;
  };

  struct Shadow {
    double size = 1024;                // of the orthographic shadow camera
    std::optional<CameraPose> camera;  // the reference camera; none = the default one
    bool customLight = false;
    Vec3 light;  // direction of the custom light
    bool depthWrite = false;
    std::vector<Ref<HostObject>> casters;
  };

  enum class Level { Low, Middle, High };

  explicit Render(Sweep& sweep);

  // Stages stay where they are once added, in the order of drawing. "main" and "shadow" are there
  // from the start.
  Stage& AddStage(Name name, Stage::Kind kind, int order, Name material = {});
  Stage* FindStage(Name name);
  const std::list<Stage>& Stages() const { return m_Stages; }

  Hold<Texture> CreateTexture(int width, int height, Texture::Format format);
  Hold<ModelTexture> CreateModelTexture(int width, int height, ModelTexture::Lens lens);
  void Save(const Ref<Texture>& texture, const std::string& path);

  Ring ring;
  Hold<Texture> mask;
  Hold<Texture> depth;
  std::array<Hold<Texture>, 2> extraOutputs;
  bool gles3 = true;  // extra outputs need it

  Shadow shadow;
  // For nodes without a shadow switch of their own.
  void CastShadow(const Ref<HostObject>& node, bool on);

  void ClearCaches() { ++cacheClears; }
  void ClearUiCache() { ++uiCacheClears; }
  void ClearMergeAtlas() { ++atlasClears; }
  void BuildMaterial(Name material, Name macro = {});

  bool fadeIn = true;
  double effectLevel = 0;
  Level particleLevel = Level::High;
  bool clipByHeroDistance = false;
  Vec3 heroPosition;

  // What was asked for so far.
  struct Saved {
    Ref<Texture> texture;
    std::string path;
  };
  struct Program {
    Name material;
    Name macro;
    friend bool operator==(const Program&, const Program&) = default;
  };
  std::vector<Saved> saved;
  std::vector<Program> programs;  // each once
  int cacheClears = 0;
  int uiCacheClears = 0;
  int atlasClears = 0;

 private:
  Sweep& m_Sweep;
  std::list<Stage> m_Stages;
};
