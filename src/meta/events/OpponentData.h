#pragma once
#include "engine/core/Callback.h"
#include "data/races/DRace.h"
#include "engine/core/NotBuilt.h"
#include "race/replays/DGhost.h"

namespace engine { class Texture; }

// Another player, as the server tells of them.
class OpponentData {
 public:
  static engine::Shared<DGhost> GetPlayerGhost(Row<DRace>, float) { return engine::NotBuilt("OpponentData::GetPlayerGhost"); }
  static void GetOpponentAvatarTexture(const std::string&, const engine::Callback<engine::Ref<engine::Texture>, bool>&) {
    engine::NotBuilt("OpponentData::GetOpponentAvatarTexture");
  }
};
