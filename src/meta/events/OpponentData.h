#pragma once
#include "engine/core/Callback.h"
#include "engine/core/NotBuilt.h"

namespace engine { class Texture; }

// Another player, as the server tells of them.
class OpponentData {
 public:
  static void GetOpponentAvatarTexture(const std::string&, const engine::Callback<engine::Ref<engine::Texture>, bool>&) {
    engine::NotBuilt("OpponentData::GetOpponentAvatarTexture");
  }
};
