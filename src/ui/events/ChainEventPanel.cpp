#include "ui/events/ChainEventPanel.h"
#include "core/DzMath.h"
#include "core/extensions/TextExtensions.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/cars/DCar.h"
#include "game/data/sheets/ui/Copy/ChainEvent.h"
#include "game/data/sheets/ui/Copy/GameEnd.h"
#include "game/data/sheets/ui/Copy/GameMode.h"
#include "game/data/sheets/ui/Copy/Setup.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/profile/UserSettingsData.h"
#include "game/vehicle/assembly/VehicleDescriptor.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/events/ChainRaceEntry.h"
#include "ui/events/EventTexts.h"
#include "ui/events/LiveEventHeader.h"
#include "ui/events/LiveEventProgressBar.h"
#include "ui/settings/HelpShiftInfoButton.h"

using namespace engine;
using State = ChainEventInfo::EventState;

REGISTER(ChainEventPanel);

void ChainEventPanel::Declare(Declaration& d) {
  EventPanel::Declare(d);
  FIELD(winInfoButton);
  FIELD(caseInfoButton);
  FIELD(raceEntryToClone);
  FIELD(racesContainer);
  FIELD(lockedContainer);
  FIELD(recapContainer);
  FIELD(mustCompleteChapterContainer);
  FIELD(winContainer);
  FIELD(rewardPileImage);
  FIELD(winLabel);
  FIELD(subWinLabel);
  FIELD(mustCompleteChapterLabel);
  FIELD(recapLabel);
  FIELD(pbLabel);
  FIELD(pointsUnitLabel);
  FIELD(caseImage);
}

void ChainEventPanel::AtDestruction() {
  Assets::UnloadResourcesTexture(caseImage);
  EventPanel::AtDestruction();
}

void ChainEventPanel::ResetUI() {
  EventPanel::ResetUI();
  for (auto& part : {racesContainer, lockedContainer, recapContainer, mustCompleteChapterContainer, winContainer, rewardPileImage})
    part->SetActive(false);
  pbLabel->object->SetActive(false);
}

void ChainEventPanel::ShowEvent() {
  const auto chain = std::dynamic_pointer_cast<ChainEventInfo>(LiveEventData());
  const DChainEvent& event = *chain->Data();
  SetBackground(event.characterId);
  SetCarOverlay(event.characterId);
  SetCharacterOverlay(event.characterId);
  SetupSponsorSocialLink(event.sponsorURL, event.socialCopy);

  // The help button in the header appears once the player has entered the event. Until then, the help buttons beside the prizes
  // open the same article.
  for (auto& infoButton : {winInfoButton, caseInfoButton}) infoButton->SetArticle(event.supportArticle);
  if (chain->HasEnteredEvent()) eventHeader->ShowHelp(event.supportArticle);

  switch (chain->State()) {
    case State::Locked: return ShowLocked(*chain);
    case State::Open:
      if (!chain->HasEnteredEvent()) return ShowInvitation(*chain);
      ShowProgress();
      return SetupRacesContainer(*chain);
    case State::Completed: return SetupRacesContainer(*chain);  // without the progress bar, since the prizes have been decided
    case State::Mastered:
    case State::Expired: return;
  }
}

void ChainEventPanel::ShowProgress() { progressBar->SetupEventBar(LiveEventData(), LiveEventProgressBar::Style::Complex); }

// ---- before the player enters

void ChainEventPanel::ShowLocked(const ChainEventInfo& chain) {
  ShowPossiblePrizes(chain);
  if (chain.IsRestrictedByGaragePower()) ShowGaragePowerRestriction(chain.Data()->userLevelRequired);

  const auto& requiredChain = chain.Requirements().chainEventRequired;
  mustCompleteChapterContainer->SetActive(bool(requiredChain));
  if (!requiredChain) return;
  // The easy, medium and hard events of a character have the same name, so the difficulty is added.
  const std::string requiredName =
      Norv::Extensions::Trim(requiredChain->GameMode()->NameSplit()) + " - " + EventTexts::Difficulty(*requiredChain);
  mustCompleteChapterLabel->SetText(UICopy::ChainEvent_CompleteToUnlock()->Vars(requiredName));
}

void ChainEventPanel::ShowInvitation(const ChainEventInfo& chain) {
  if (chain.IsRestrictedByGaragePower()) ShowGaragePowerRestriction(chain.Data()->userLevelRequired);

  // The races are driven in order, so a score in the last race means that the player has driven all of them before.
  const bool hasCompletedRun = !chain.Progress().empty() && chain.Progress().back()->BestScore() > 0;
  if (!hasCompletedRun) return ShowPossiblePrizes(chain);
  ShowProgress();
  ShowRecap(chain);
}

void ChainEventPanel::ShowPossiblePrizes(const ChainEventInfo& chain) {
  rewardPileImage->SetActive(true);
  SetupWinLabel(chain);
}

void ChainEventPanel::SetupWinLabel(const ChainEventInfo& chain) {
  if (chain.Progress().empty()) return;
  const Row<DCar> car = chain.Data()->GetPlayerCar(chain.Progress()[0]->Race()).CarData();
  if (!car) return;
  int cardCount = 0;  // total number of cards in all prizes
  for (auto& prize : chain.Prizes()) cardCount += int(prize.total);

  winContainer->SetActive(true);
  winLabel->SetText("<color=#ffda00>" + UICopy::Setup_SpecialEvents_Win()->copy() + "</color>");
  subWinLabel->SetText(UICopy::ChainEvent_DriveAndSurvive()->Vars(car->NameSplit(), cardCount));
}

// Returns a sentence with the total score. There is one text for distances and one for takedowns. Their names contain the
// characters of the first events of each kind: Vorlan and Dresk.
static std::string RecapText(const ChainEventInfo& chain) {
  if (!chain.IsAboutDistance()) return UICopy::ChainEvent_Dresk_EventPartial()->Vars(chain.TotalBestScore());
  const std::string distance = StringHelpers::FormatShort(double(DzMath::MetersToDistance(float(chain.TotalBestScore()))));
  return UICopy::ChainEvent_Vorlan_EventPartial()->Vars(
      distance + "<size=68%>" + Norv::Extensions::Trim(UserSettingsData::DistanceUnitName()) + "</size>");
}

void ChainEventPanel::ShowRecap(const ChainEventInfo& chain) {
  recapContainer->SetActive(true);
  recapLabel->SetText(RecapText(chain));
  Assets::UnloadResourcesTexture(caseImage);
  if (const Row<DCase> prize = DCase::GetCase(chain.Data()->prizeCaseType)) caseImage->SetTexture(prize->GetTexture());
}

// ---- the races

void ChainEventPanel::SetupRacesContainer(const ChainEventInfo& chain) {
  racesContainer->SetActive(true);
  for (auto& row : rows) row->object->Destroy();
  rows.clear();
  raceEntryToClone->object->SetActive(false);
  if (chain.Progress().empty()) return;

  // The text GameMode_DailyChallenge is "Distance".
  pointsUnitLabel->SetText((chain.IsAboutDistance() ? UICopy::GameMode_DailyChallenge() : UICopy::GameEnd_Takedowns())->copy());
  pbLabel->object->SetActive(chain.Progress()[0]->HasPreviousScore());
  for (auto& progress : chain.Progress()) {
    if (!progress->Race()) continue;  // this version of the game doesn't know the race
    rows.push_back(raceEntryToClone->object->Copy(raceEntryToClone->object->Parent())->Get<ChainRaceEntry>());
    rows.back()->Setup(/*raceNumber=*/int(rows.size()), *progress);
  }
}
