#include "ui/missions/MissionItem.h"
#include "core/DzMath.h"
#include "data/sheets/missions/Settings.h"
#include "data/sheets/ui/Copy.h"
#include "engine/animation/Tween.h"
#include "engine/core/Register.h"
#include "profile/UserSettingsData.h"

using namespace engine;

namespace UI::Popups {

REGISTER(MissionItem);

void MissionItem::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(border); FIELD(title); FIELD(objective); FIELD(raceModeText); FIELD(rewards); FIELD(character); FIELD(progressBar); FIELD(fakeClaimButton);
  FIELD(skipButton); FIELD(inProgressColor); FIELD(completeColor); CALL(OnPressed); CALL(OnSkipPressed);
}

void MissionItem::SetData(Shared<MissionData> to) {
  mission = std::move(to);
  object->SetActive(mission && !mission->IsClaimed());
  if (!mission) return;
  const DMission& row = *mission->Mission();
  const bool isComplete = mission->IsComplete();
  title->SetText(row.NameSplit());
  objective->SetText(DCopy::GetVars(row.DescriptionSplit(), mission->GetRequiredAmountText()));
  character->Bind(row.dialogue ? row.dialogue->GetCharacter() : nullptr);
  border->SetColor(isComplete ? completeColor : inProgressColor);
  fakeClaimButton->SetActive(isComplete);
  skipButton->SetActive(!isComplete && !row.IsTutorialMission() && mission->Attempts() >= Data_Missions::Settings().Globals()->attemptsBeforeCanSkip);
  ShowMode(), ShowRewards(), ShowProgress();
}

void MissionItem::ShowMode() {
  const DMission& row = *mission->Mission();
  auto& texts = Data_UI::Copy();
  std::string mode;
  if (row.MissionType == DMission::eMissionType::RaceMission && row.race) mode = texts.Setup_Ladder_RaceModes()->Item(int(row.race->raceMode));
  else if (row.MissionType == DMission::eMissionType::GoalMission) mode = texts.Popup_Missions_All_Race_Modes()->copy();
  else if (const Row<DGameMode> played = mission->RestrictedGameMode())
    mode = played->GetCopySplit(played->GameMode() == eGameMode::Challenge ? 2 : 0, false);
  raceModeText->SetText(mode);
}

void MissionItem::ShowRewards() {
  const DMission& row = *mission->Mission();
  std::string text;
  auto add = [&](const char* icon, const std::string& amount) { text += (text.empty() ? "" : "   ") + std::string("<sprite name=") + icon + "> " + amount; };
  if (const int gold = mission->GetGoldAmount(); gold > 0) add("Gold", std::to_string(gold));
  if (const int stars = mission->GetStarsAmount(); stars > 0) add("Star", std::to_string(stars));
  const bool isUnknown = row.cardsRarity == eRarity::Adaptive && !(mission->IsComplete() && mission->LastCarUsed());
  if (const int cards = mission->GetCardsAmount(); isUnknown || cards > 0) add("Card", isUnknown ? "?" : std::to_string(cards));
  rewards->SetText(text);
}

void MissionItem::ShowProgress() {
  const DMission& row = *mission->Mission();
  const bool counts = mission->Required() >= 2 && !row.singleRaceGoal;
  progressBar->object->SetActive(counts);
  if (!counts) return;
  const bool isDistance = row.condition == DMission::eGoalCondition::DistanceDriven, isReached = mission->Progress() >= mission->Required();
  const float most = isDistance ? mission->GetDistanceRequiredRoundedAmount() : float(mission->Required());
  progressBar->Setup(most, 0, !isDistance, isDistance ? UserSettingsData::DistanceUnitName() : "");
  progressBar->SetProgress(isReached ? most : isDistance ? DzMath::MetersToDistance(float(mission->Progress())) : float(mission->Progress()));
}

// ---- coming and going

void MissionItem::AnimateFadeIn() {
  Group()->SetAlpha(0);
  Tween::Fade(Group(), 1, .2f)->SetUnscaled();
}
void MissionItem::AnimateDisappear(Callback<> onComplete) {
  const Callback<> gone(this, [this, onComplete] { object->SetActive(false), Group()->SetAlpha(1), onComplete(); });
  Tween::Fade(Group(), 0, .25f)->SetDelay(.75f)->SetUnscaled()->OnComplete(gone);
}
void MissionItem::AnimateGoRight(Callback<> onComplete) {
  const float place = rect.AnchoredPosition().x;
  const Callback<> gone(this, [this, place, onComplete] { Group()->SetAlpha(0), UIExtension::SetX(&rect, place), onComplete(); });
  Tween::AnchorMoveX(&rect, place + rect.Width(), .2f)->SetEase(Ease::InQuart)->SetUnscaled()->OnComplete(gone);
}
void MissionItem::AnimateComesFromLeft() {
  Group()->SetAlpha(1);
  Tween::AnchorMoveX(&rect, rect.AnchoredPosition().x - rect.Width(), .3f)->SetEase(Ease::OutQuart)->From()->SetUnscaled();
}

}  // namespace UI::Popups
