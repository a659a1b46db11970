#include "ui/cases/RewardBonusCardPopup.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/cases/CaseCardRarityBadge.h"
#include "ui/cases/RewardInfoPanels.h"

using namespace engine;

namespace UI::Popups {

REGISTER(RewardBonusCardPopup);

void RewardBonusCardPopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(badge);
  FIELD(card);
  FIELD(rewardInfo);
  FIELD(nextButton);
}
void RewardBonusCardPopup::AtCreation() {
  UIPopupBase::AtCreation();
  nextButton->onClick.Add<&RewardBonusCardPopup::ClosePopup>(this);
}

Ref<RewardBonusCardPopup> RewardBonusCardPopup::ShowRewardBonusCard(RewardItem reward, ClosedCallback closed) {
  const auto popup = UIPopupManager::CreatePopup<RewardBonusCardPopup>(UIPopupType::RewardBonusCard);
  if (!popup) return nullptr;
  popup->Initialize(std::move(reward), std::move(closed));
  return popup;
}

void RewardBonusCardPopup::Initialize(RewardItem reward, ClosedCallback closed) {
  SetPartsVisible(false);
  OnInitialise(std::move(closed));
  constexpr float delay = .2f;  // s; the popup itself opens first
  Tween::Delay(delay, To(this, [this, reward] { Animate(reward); }))->SetUnscaled();
}

void RewardBonusCardPopup::SetPartsVisible(bool visible) {
  for (const Ref<SceneObject> part : {badge->object, card->object, rewardInfo->object}) part->SetActive(visible);
}

void RewardBonusCardPopup::Animate(const RewardItem& reward) {
  Data_Audio::sounds().UIRewardsReveal()->Play();
  SetPartsVisible(true);
  badge->Bind(reward->Rewardable);
  badge->Reveal();
  card->Bind(reward);
  card->ShowNamePlate(false);  // rewardInfo shows the name
  card->PlayReveal();
  rewardInfo->Bind(reward);
  rewardInfo->Animate();
}

}  // namespace UI::Popups
