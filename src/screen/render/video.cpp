#include "screen/render/video.h"

#include <utility>

#include "base/client.h"

clsVideoMgr2& video() { return Client::Current().Get<clsVideoMgr2>(); }

int clsVideoMgr2::Play(const std::string& FileName, const Ref<Sprite>& sprite, int Width,
                       int Height, VideoOptions options) {
  if (FileName.empty() || !sprite || Width <= 0 || Height <= 0) return -1;
  const auto plane = [&](Name slot, int part) {  // of an odd size colours have half a pixel more
    const auto texture = host().render.CreateTexture(
        (Width + part - 1) / part, (Height + part - 1) / part, Texture::Format::R8);
    sprite->SetMaterialTexture(slot, texture);
    return texture;
  };
  sprite->SetMaterial("gui_video"_n);
  Audio::Video played{
      .file = FileName,
      .planes = {plane("textureY"_n, 1), plane("textureU"_n, 2), plane("textureV"_n, 2)},
      .loop = options.Loop,
      .firstFrame = options.FirstFrame,
      .onEnd = std::move(options.Callback)};
  played.onFirstFrame = [sprite, picture = Ref<Texture>(played.planes[0])] {
    sprite->SetCustomTexture(picture);
  };
  return host().audio.PlayVideo(std::move(played));
}

// To the host, the id of a video that did not start means all of them.
void clsVideoMgr2::Stop(int id) {
  if (id != Audio::kAll) host().audio.StopVideo(id);
}

void clsVideoMgr2::Pause(int id, bool pause) {
  if (id != Audio::kAll) host().audio.PauseVideo(id, pause);
}

void clsVideoMgr2::StopAll() { host().audio.StopVideo(Audio::kAll); }
bool clsVideoMgr2::IsVideoFinished(int id) const { return host().audio.IsVideoFinished(id); }
