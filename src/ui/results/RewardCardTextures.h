#pragma once
#include "engine/render/Texture.h"
#include "game/data/store/DRewardable.h"

namespace UI {

// Reward cards as small flat pictures, for buttons and lists: painted once for each reward, shared by all who show it. Whoever
// loads one unloads it; the picture goes when UnloadUnused finds nobody left.
class RewardCardTextures {
 public:
  static constexpr int TextureSize = 512;  // pixels, wide and high: its letters are read in the garage's purchase
  using Picture = engine::Ref<engine::Texture>;

  static Picture Load(Row<DRewardable> rewardable);            // none of none
  static bool Unload(Row<DRewardable> rewardable);             // false: it isn't known
  static void UnloadImmediately(Row<DRewardable> rewardable);  // what it shows has changed
  static void UnloadUnused();
  static void UnloadAll();

 private:
  static engine::Owned<engine::Texture> Render(Row<DRewardable> rewardable);
};

}  // namespace UI
