#include "ui/missions/MissionItem.h"
#include "core/DzMath.h"
#include "engine/animation/Tween.h"
#include "engine/core/Register.h"
#include "engine/interface/Sprites.h"
#include "game/data/sheets/missions/Settings.h"
#include "game/data/sheets/missions/TutorialMissions.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/data/sheets/ui/Copy/Inline.h"
#include "game/data/sheets/ui/Copy/Popup.h"
#include "game/data/sheets/ui/Copy/Setup.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/modes/DChallenge.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/assets/ResourceDirectory.h"
#include "ui/account/TutorialNotificationPopup.h"

using namespace engine;

namespace UI::Popups {

REGISTER(MissionItem);

void MissionItem::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(background);
  FIELD(border);
  FIELD(title);
  FIELD(objective);
  FIELD(raceModeText);
  FIELD(raceModeIcon);
  FIELD(rewards);
  FIELD(cardIcon);
  FIELD(cardsAmount);
  FIELD(character);
  FIELD(progressBar);
  FIELD(fakeClaimButton);
  FIELD(skipButton);
  FIELD(skipLabel);
  FIELD(inProgressColor);
  FIELD(completeColor);
  CALL(OnPressed);
  CALL(OnSkipPressed);
}

void MissionItem::AtDestruction() { Assets::UnloadResourcesTexture(background); }

void MissionItem::SetData(Shared<MissionData> to) {
  mission = std::move(to);
  object->SetActive(mission && !mission->IsClaimed());
  if (!mission) return;
  const DMission& row = *mission->Mission();
  const bool isComplete = mission->IsComplete();
  title->SetText(row.NameSplit());
  objective->SetText(DCopy::GetVars(row.DescriptionSplit(), mission->GetRequiredAmountText()));
  character->Bind(row.dialogue ? row.dialogue->GetCharacter() : nullptr);
  Assets::UnloadResourcesTexture(background);
  if (row.missionPanel)
    background->SetTexture(Assets::LoadTexture(ResourceDirectory::uiMissionsBackgrounds, row.missionPanel->bannerBG));
  border->SetColor(isComplete ? completeColor : inProgressColor);
  fakeClaimButton->SetActive(isComplete);
  skipButton->SetActive(
      !isComplete && !row.IsTutorialMission() && mission->Attempts() >= Data_Missions::Settings().Globals()->attemptsBeforeCanSkip);
  skipLabel->SetText(UICopy::General_Skip()->copy() + "  " + UICopy::Inline_Skip()->copy());
  ShowMode();
  ShowRewards();
  ShowProgress();
  TriggerResponse(IsPortrait());
}

void MissionItem::TriggerResponse(bool isPortrait) {
  objective->object->SetActive(isPortrait || !mission || !mission->IsComplete());
}

std::pair<std::string, std::string> MissionItem::Mode() const {
  const DMission& row = *mission->Mission();
  if (row.MissionType == DMission::eMissionType::GoalMission) return {UICopy::Popup_Missions_All_Race_Modes()->copy(), ""};
  if (row.MissionType == DMission::eMissionType::RaceMission && row.race) {
    std::string icon = "race/" + std::string(EnumNames<DRace::eRaceMode>::Of(row.race->raceMode));
    if (row.race->isMoostMode) icon = "icon/hyper";
    else if (!Sprites::Find(icon)) icon = "icon/flag";
    return {UICopy::Setup_Ladder_RaceModes()->Item(int(row.race->raceMode)), icon};
  }
  const Row<DGameMode> mode = mission->RestrictedGameMode();
  if (!mode) return {};
  if (mode->GameMode() == eGameMode::Versus) return {mode->NameSplit(), "icon/versus"};
  if (mode->GameMode() != eGameMode::Challenge) return {};
  const DChallenge* challenge = dynamic_cast<const DChallenge*>(mode.Get());
  return {mode->InGameDisplaySplit(),
      challenge && challenge->challengeType == DChallenge::eChallengeType::Takedown ? "race/Takedown" : "race/Distance"};
}

void MissionItem::ShowMode() {
  const auto [name, sprite] = Mode();
  raceModeText->object->Parent()->SetActive(!mission->IsComplete());
  raceModeText->SetText(name);
  raceModeIcon->object->SetActive(!sprite.empty());
  if (!sprite.empty()) raceModeIcon->SetSprite(sprite);
}

static eRarity CardBadgeRarity(eRarity rarity) {
  if (rarity == eRarity::Rare || rarity == eRarity::RareOrHigher) return eRarity::Rare;
  if (rarity == eRarity::Epic || rarity == eRarity::EpicOrHigher) return eRarity::Epic;
  return rarity == eRarity::Legendary ? rarity : eRarity::Common;
}

void MissionItem::ShowRewards() {
  const DMission& row = *mission->Mission();
  std::string text;
  auto addReward = [&](const char* icon, int amount) {
    if (amount > 0) text += (text.empty() ? "" : "   ") + std::string("<sprite name=") + icon + "> " + std::to_string(amount);
  };
  addReward("Gold", mission->GetGoldAmount());
  addReward("Star", mission->GetStarsAmount());
  rewards->SetText(text);

  // Adaptive cards are for the car that completes the mission, so they aren't known before.
  const bool isAdaptive = row.cardsRarity == eRarity::Adaptive;
  const auto car = isAdaptive && mission->IsComplete() ? mission->LastCarUsed() : nullptr;
  const int cards = mission->GetCardsAmount();
  cardIcon->object->SetActive(isAdaptive || cards > 0);
  if (!isAdaptive && cards < 1) return;
  cardsAmount->SetText(isAdaptive && !car ? "?" : std::to_string(cards));
  cardIcon->SetSprite(DCar::GetCarCardRarityBadgeImage(CardBadgeRarity(car ? car->DCar()->rarity : row.cardsRarity)));
}

void MissionItem::ShowProgress() {
  const DMission& row = *mission->Mission();
  const bool hasBar = mission->Required() >= 2 && !row.singleRaceGoal;
  progressBar->object->SetActive(hasBar);
  if (!hasBar) return;
  const bool isDistance = row.condition == DMission::eGoalCondition::DistanceDriven;
  const bool isReached = mission->Progress() >= mission->Required();
  const float required = isDistance ? mission->GetDistanceRequiredRoundedAmount() : float(mission->Required());
  progressBar->Setup(required, /*minValue=*/0, !isDistance, isDistance ? UserSettingsData::DistanceUnitName() : "");
  const float progress = float(mission->Progress());
  if (isReached) progressBar->SetProgress(required);
  else progressBar->SetProgress(isDistance ? DzMath::MetersToDistance(progress) : progress);
}

void MissionItem::OnPressed() {
  const bool shouldAskForNotifications = MissionId() == Data_Missions::TutorialMissions().Tutorial_BrakmorTakedown()->id &&
      !UserSettingsData::HasSeenNotificationMessage() && Storage::User().IsAdult();
  if (!shouldAskForNotifications) return onPressedCallback(this);
  TutorialNotificationPopup::ShowTutorialNotificationPopup(To(this, [this](Ref<UIPopupBase>) { onPressedCallback(this); }));
}

// ---- animations

void MissionItem::AnimateFadeIn() {
  Group()->SetAlpha(0);
  Tween::Fade(Group(), 1, .2f)->SetUnscaled();
}
void MissionItem::AnimateDisappear(Callback<> onComplete) {
  const Callback<> onFadedOut(this, [this, onComplete] {
    object->SetActive(false);
    Group()->SetAlpha(1);
    onComplete();
  });
  Tween::Fade(Group(), 0, .25f)->SetDelay(.75f)->SetUnscaled()->OnComplete(onFadedOut);
}
void MissionItem::AnimateGoRight(Callback<> onComplete) {
  const float startX = rect.AnchoredPosition().x;
  const Callback<> onGone(this, [this, startX, onComplete] {
    Group()->SetAlpha(0);
    UIExtension::SetX(&rect, startX);
    onComplete();
  });
  Tween::AnchorMoveX(&rect, startX + rect.Width(), .2f)->SetEase(Ease::InQuart)->SetUnscaled()->OnComplete(onGone);
}
void MissionItem::AnimateComesFromLeft() {
  Group()->SetAlpha(1);
  Tween::AnchorMoveX(&rect, rect.AnchoredPosition().x - rect.Width(), .3f)->SetEase(Ease::OutQuart)->From()->SetUnscaled();
}

}  // namespace UI::Popups
