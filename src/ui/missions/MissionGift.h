#pragma once
#include "engine/animation/Tween.h"
#include "game/data/store/DFreeGift.h"
#include "toolkit/framework/ComponentCachedRectTransform.h"
#include "toolkit/widgets/CountdownTimersManager.h"
#include "toolkit/widgets/KovraButton.h"

namespace UI {

// One of the three free gifts of a day: already claimed, the next one (ready, or with a countdown), or a later one.
class MissionGift : public ComponentCachedRectTransform {
 public:
  // dailyGifts: all three; null while the player waits for the next three. onClaim: called with the slot
  void Init(Row<DFreeGift> dailyGifts, int slot, engine::Callback<int> onClaim);
  void OnClaimPressed() { onClaimCallback(currentSlot); }
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void Refresh();
  void ShowPicture();
  Row<DFreeGift> giftData;  // the three gifts of the day
  int currentSlot = 0;
  engine::Callback<int> onClaimCallback;
  engine::Ref<engine::Image> goldBg;  // shown while the gift can be claimed
  engine::Ref<engine::Image> picture;
  engine::Ref<engine::RawImage> giftCaseTexture;  // replaces the picture if the gift is a case
  engine::Ref<engine::TextLabel> amountText;
  engine::Ref<engine::TextLabel> claimLabel;
  engine::Ref<engine::TextLabel> timerText;
  engine::Ref<engine::SceneObject> claimedContainer;
  engine::Ref<engine::SceneObject> questionMark;  // shown while the next three gifts are unknown
  engine::Ref<engine::SceneObject> marchingAnts;  // a shine that runs around the gift that comes next
  CountdownTimersManager::Timer nextGiftTimer;
};

}  // namespace UI
