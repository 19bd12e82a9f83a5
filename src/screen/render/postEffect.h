#pragma once

#include <array>
#include <span>
#include <vector>

#include "host/render.h"

// A screen effect: full-screen passes that read a picture and draw a changed one. All effects work
// alike and differ in these data.
struct PostEffectInfo {
  struct Stage {
    Name name;  // empty = the effect has only one stage
    Render::Stage::Kind kind = Render::Stage::Kind::Post;
    int order = 0;
    Name material;
  };

  Name name;
  std::array<Stage, 2> stages;
  int blurWidth = 0;  // the first stage draws a small blurred picture for the second one; 0 = none
  bool startsOn = false;
};

// In the order in which a picture passes them.
std::span<const PostEffectInfo> PostEffects();

class PostEffect {
 public:
  explicit PostEffect(const PostEffectInfo& info) : m_Info(info) {}

  Name GetName() const { return m_Info.name; }
  bool IsActive() const { return m_Active; }
  void SetActive(bool on);
  // Takes its place in the chain and gives the picture that it draws: the input while it is off.
  Hold<Texture> ResetColorTexture(const Hold<Texture>& input);

 private:
  void MakeStages();

  const PostEffectInfo& m_Info;
  bool m_Active = false;
  std::vector<Render::Stage*> m_Stages;  // from the first use on
  Hold<Texture> m_Blur;
};
