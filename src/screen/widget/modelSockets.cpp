#include "screen/widget/modelSockets.h"

#include "base/setting.h"

void LoadModelSockets(const Ref<Model>& model, std::string_view file) {
  const Value description = setting().Get("setting/bounding/" + std::string(file));
  for (const auto& [place, socket] : description["Socket"_n]) {
    model->AddSocket(socket["Name"_n].AsName(), socket["Bone"_n].AsName(),
                     Vec3::From(socket["Position"_n]), Vec3::From(socket["Rotation"_n]),
                     socket["Scale"_n].Number(1));
  }
  for (const auto& [name, clip] : description["Animation"_n]) {
    const Name played = clip["ClipName"_n].AsName();
    if (!played.Empty()) model->Alias(name.AsName(), played);
  }
}
