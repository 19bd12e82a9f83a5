#pragma once

#include <gmock/gmock.h>

#include <string>

#include "host/host.h"
#include "support/testFolder.h"

// Equal up to rounding.
MATCHER_P3(IsAt, x, y, z, "") {
  return math::distance3(arg, Vec3{double(x), double(y), double(z)}) < 1e-6;
}

// A host with a world of 256 x 256 cells and helpers to stand fighters in it.
class SceneTest : public testing::Test {
 protected:
  SceneTest() { host.world.CreateWorld("maps/field"); }

  // Of the stand-in tables. To be written before the first use.
  void WriteTable(const std::string& name, const std::string& json) {
    host.files.Write("script/setting/host/" + name, json);
  }

  // With a body sphere at half its height.
  Hold<Model> Fighter(const Vec3& position) {
    const Hold<Model> model = host.models.CreateModel("model/fighter");
    model->SetPosition(position);
    host.world.Add(model);
    AddVolume(model, "tpose", {.kind = VolumeKind::Defence, .position = {0, 100, 0}, .radius = 50});
    return model;
  }

  static Ref<VolumeTrack> AddVolume(const Ref<AnimNode>& node, Name clip, VolumeKey key,
                                    VolumeShape shape = VolumeShape::Sphere, Name bone = {}) {
    const Ref<VolumeTrack> track = node->Info(clip)->AddVolume(shape, bone);
    track->AddKey(std::move(key));
    return track;
  }

  TestFolder folder;
  Host host{{.package = folder.Path(), .writable = folder / "data", .quiet = true}};
};
