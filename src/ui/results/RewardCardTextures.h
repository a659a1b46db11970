#pragma once
#include "engine/render/Texture.h"
#include "game/data/store/DRewardable.h"

namespace UI {

// Reward cards rendered to textures, for buttons and lists: one texture for each reward, with a count of its users.
class RewardCardTextures {
 public:
  static constexpr int TextureSize = 512;  // pixels, width and height; enough to read the texts in the garage's purchase popup

  // Each Load needs an Unload. Unload only lowers the count: the texture stays in memory until UnloadUnused is called.
  static engine::Ref<engine::Texture> Load(Row<DRewardable> rewardable);  // null for null
  static bool Unload(Row<DRewardable> rewardable);                        // false if it isn't loaded
  static void UnloadUnused();
  static void UnloadAll();  // also unloads textures in use, so screens that show them have to be closed

  // Needed after a card has changed: the next Load renders it again. Each earlier Load still needs its Unload.
  static void UnloadImmediately(Row<DRewardable> rewardable);
};

}  // namespace UI
