/*
 * Fills one item of the missions board from a mission's record and plays the item's animations.
 * SetData is the entry point: it writes the texts and switches the buttons, then has ShowMode,
 * ShowRewards and ShowProgress fill in their parts from the stored mission, which they need to be
 * set. It can be called again with another mission, since the board reuses its items. Presses are
 * passed on through callbacks, and the animations leave the item in a state from which it can be
 * shown again.
 */
#include "ui/missions/MissionItem.h"
#include "engine/animation/Tween.h"
#include "engine/core/Register.h"
#include "engine/interface/Sprites.h"
#include "game/data/races/RaceModeName.h"
#include "game/data/sheets/missions/Settings.h"
#include "game/data/sheets/missions/TutorialMissions.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/data/sheets/ui/Copy/Inline.h"
#include "game/data/sheets/ui/Copy/Popup.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/modes/DChallenge.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/assets/ResourceDirectory.h"
#include "toolkit/framework/UIExtension.h"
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
  CALL(OnPressed);
  CALL(OnSkipPressed);
}

static constexpr Color inProgressColor = Color::Hex(0x165580);
static constexpr Color completeColor = Color::Hex(0xFBC800);

void MissionItem::AtDestruction() { Assets::UnloadResourcesTexture(background); }

// Accepts null, which hides the item and leaves its old contents in place. A claimed mission hides
// it too, but its data is still filled in.
void MissionItem::SetData(Shared<MissionData> to) {
  mission = std::move(to);
  object->SetActive(mission && !mission->IsClaimed());
  if (!mission) return;
  const DMission& row = *mission->Mission();
  const bool isComplete = mission->IsComplete();
  title->SetText(row.NameSplit());
  objective->SetText(DCopy::GetVars(row.DescriptionSplit(), mission->GetRequiredAmountText()));
  character->Bind(row.dialogue ? row.dialogue->GetCharacter() : nullptr);
  // Comes before the check for a panel, so that a reused item drops the background of its former
  // mission even if the new one has none.
  Assets::UnloadResourcesTexture(background);
  if (row.missionPanel)
    background->SetTexture(Assets::LoadTexture(ResourceDirectory::uiMissionsBackgrounds, row.missionPanel->bannerBG));
  border->SetColor(isComplete ? completeColor : inProgressColor);
  fakeClaimButton->SetActive(isComplete);
  // With a setting of 3, the skip button appears from the third attempt on, but not for tutorial
  // missions or completed ones.
  const bool hasTriedEnough = mission->Attempts() >= Data_Missions::Settings().Globals()->attemptsBeforeCanSkip;
  skipButton->SetActive(!isComplete && !row.IsTutorialMission() && hasTriedEnough);
  const std::string skipIcon = UICopy::Inline_Skip()->copy();
  skipLabel->SetText(UICopy::General_Skip()->copy() + "  " + skipIcon);
  ShowMode();
  ShowRewards();
  ShowProgress();
  // Otherwise this runs only when the orientation changes, so a mission that has just been
  // completed would keep its objective in landscape.
  TriggerResponse(IsPortrait());
}

void MissionItem::TriggerResponse(bool isPortrait) {
  // The orientation can change before SetData has been called, hence the check for a missing
  // mission.
  objective->object->SetActive(isPortrait || !mission || !mission->IsComplete());
}

// The boost flag comes before the race mode. Otherwise the icon is named after the mode's enum
// value, and a mode without such a sprite gets the flag.
std::string RaceIcon(const DRace& race) {
  if (race.isMoostMode) return "icon/hyper";  // a race with much more boost
  const std::string icon = "race/" + std::string(EnumNames<DRace::eRaceMode>::Of(race.raceMode));
  return Sprites::Find(icon) ? icon : "icon/flag";
}

static std::string ChallengeIcon(Row<DGameMode> mode) {
  // Any game mode that isn't a DChallenge ends up with the distance icon.
  const auto* challenge = dynamic_cast<const DChallenge*>(mode.Get());
  const bool isTakedown = challenge && challenge->IsTakedown();
  return isTakedown ? "race/Takedown" : "race/Distance";
}

// Needs a mission. A race mission without a race falls through to the game mode, and if that gives
// nothing either, both the name and the icon stay empty.
MissionItem::ModeLabel MissionItem::Mode() const {
  const DMission& row = *mission->Mission();
  if (row.MissionType == DMission::eMissionType::GoalMission) return {.name = UICopy::Popup_Missions_All_Race_Modes()->copy()};
  if (row.MissionType == DMission::eMissionType::RaceMission && row.race)
    return {.name = RaceModeName(row.race->raceMode), .icon = RaceIcon(*row.race)};
  // The mission belongs to another game mode.
  const Row<DGameMode> mode = mission->RestrictedGameMode();
  // A missing mode becomes None, so neither of the two lines below reads from it.
  const eGameMode type = mode ? mode->GameMode() : eGameMode::None;
  if (type == eGameMode::Versus) return {.name = mode->NameSplit(), .icon = "icon/versus"};
  if (type == eGameMode::Challenge) return {.name = mode->InGameDisplaySplit(), .icon = ChallengeIcon(mode)};
  return {};
}

void MissionItem::ShowMode() {
  const ModeLabel mode = Mode();
  raceModeText->object->Parent()->SetActive(!mission->IsComplete());
  raceModeText->SetText(mode.name);
  raceModeIcon->object->SetActive(!mode.icon.empty());
  if (!mode.icon.empty()) raceModeIcon->SetSprite(mode.icon);
}

// Reduces the rarities to the four that have a badge here: EpicOrHigher becomes Epic, for example,
// and Adaptive becomes Common.
static eRarity CardBadgeRarity(eRarity rarity) {
  if (rarity == eRarity::Rare || rarity == eRarity::RareOrHigher) return eRarity::Rare;
  if (rarity == eRarity::Epic || rarity == eRarity::EpicOrHigher) return eRarity::Epic;
  return rarity == eRarity::Legendary ? rarity : eRarity::Common;
}

void MissionItem::ShowRewards() {
  std::string text;
  // Amounts of 0 are left out, and the gap is added only between entries: 50 gold and 2 stars give
  // two entries with three spaces between them, while 2 stars alone start without a gap.
  auto addReward = [&](const char* icon, int amount) {
    if (amount > 0) text += (text.empty() ? "" : "   ") + std::string("<sprite name=") + icon + "> " + std::to_string(amount);
  };
  addReward("Gold", mission->GetGoldAmount());
  addReward("Star", mission->GetStarsAmount());
  rewards->SetText(text);
  ShowCards();
}

void MissionItem::ShowCards() {
  eRarity rarity = mission->Mission()->cardsRarity;
  std::string amount = std::to_string(mission->GetCardsAmount());
  // Adaptive cards are for the car that completes the mission, so their rarity and number aren't known before.
  const bool isAdaptive = rarity == eRarity::Adaptive;
  // Null unless an adaptive mission is complete and its car is known. In that case the car decides
  // the rarity and the real number is shown; otherwise the number becomes a question mark.
  const auto car = isAdaptive && mission->IsComplete() ? mission->LastCarUsed() : nullptr;
  if (car) rarity = car->DCar()->rarity;
  else if (isAdaptive) amount = "?";
  // An adaptive reward keeps its icon even if the number of cards is still 0.
  cardIcon->object->SetActive(isAdaptive || mission->GetCardsAmount() > 0);
  cardIcon->SetSprite(DCar::GetCarCardRarityBadgeImage(CardBadgeRarity(rarity)));
  cardsAmount->SetText(amount);
}

void MissionItem::ShowProgress() {
  const DMission& row = *mission->Mission();
  // A goal of 1 is either reached or not, so a bar would have nothing to show in between.
  const bool hasBar = mission->Required() >= 2 && !row.singleRaceGoal;
  progressBar->object->SetActive(hasBar);
  if (!hasBar) return;
  // Distances use their own pair of amounts, shown with decimals and the player's unit; other
  // goals are whole numbers without a unit.
  const bool isDistance = row.condition == DMission::eGoalCondition::DistanceDriven;
  const float required = isDistance ? mission->GetDistanceRequiredRoundedAmount() : float(mission->Required());
  const float progress = isDistance ? mission->DistanceProgressAmount() : float(mission->Progress());
  const std::string unit = isDistance ? UserSettingsData::DistanceUnitName() : "";
  progressBar->Setup(required, /*minValue=*/0, /*labelIsInt=*/!isDistance, /*maxValueSuffix=*/unit);
  // Progress may exceed the goal: 12 of 10 is shown as 10.
  progressBar->SetProgress(std::min(progress, required));
}

void MissionItem::OnPressed() {
  // The first mission that is started from the board is the moment to ask about notifications.
  const bool isFirstTutorialMission = MissionId() == Data_Missions::TutorialMissions().Tutorial_BrakmorTakedown()->id;
  const bool shouldAskForNotifications =
      isFirstTutorialMission && !UserSettingsData::HasSeenNotificationMessage() && Storage::User().IsAdult();
  if (!shouldAskForNotifications) return onPressedCallback(this);
  TutorialNotificationPopup::ShowTutorialNotificationPopup(To(this, [this](Ref<UIPopupBase>) { onPressedCallback(this); }));
}

// ---- animations

void MissionItem::AnimateFadeIn() {
  // Set before the tween starts, so that the item isn't visible for a moment at full strength.
  Group()->SetAlpha(0);
  Tween::Fade(Group(), 1, .2f)->SetUnscaled();
}

// Waits .75 s and fades for .25 s, so onComplete runs after 1 s. By then the item is switched off
// and its alpha is back at 1, ready for reuse.
void MissionItem::AnimateDisappear(Callback<> onComplete) {
  const Callback<> onFadedOut(this, [this, onComplete] {
    object->SetActive(false);
    Group()->SetAlpha(1);
    onComplete();
  });
  Tween::Fade(Group(), 0, .25f)->SetDelay(.75f)->SetUnscaled()->OnComplete(onFadedOut);
}

// Moves the item right by its own width, then puts it back invisibly: an item 600 wide at x 0
// slides to 600 and returns to 0 with alpha 0. It stays switched on, and AnimateComesFromLeft
// makes it visible again.
void MissionItem::AnimateGoRight(Callback<> onComplete) {
  const float startX = rect.AnchoredPosition().x;
  const Callback<> onGone(this, [this, startX, onComplete] {
    Group()->SetAlpha(0);
    UIExtension::SetX(&rect, startX);
    onComplete();
  });
  Tween::AnchorMoveX(&rect, startX + rect.Width(), .2f)->SetEase(Ease::InQuart)->SetUnscaled()->OnComplete(onGone);
}

// Because of From, the given position is the start and the present one the end: an item 600 wide
// at x 0 slides from -600 to 0.
void MissionItem::AnimateComesFromLeft() {
  Group()->SetAlpha(1);
  Tween::AnchorMoveX(&rect, rect.AnchoredPosition().x - rect.Width(), .3f)->SetEase(Ease::OutQuart)->From()->SetUnscaled();
}

}  // namespace UI::Popups
