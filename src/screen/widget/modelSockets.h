#pragma once

#include "host/scene/model.h"

// Gives a loaded model the sockets of a description file below setting/bounding/, and its clips the
// further names they have there. Nothing happens without the file.
void LoadModelSockets(const Ref<Model>& model, std::string_view file);
