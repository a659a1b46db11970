#include "ui/events/ChainEventPanel.h"
#include "core/DzMath.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Text.h"
#include "engine/text/NumberFormat.h"
#include "game/data/cars/DCar.h"
#include "game/data/sheets/ui/Copy/ChainEvent.h"
#include "game/data/sheets/ui/Copy/GameEnd.h"
#include "game/data/sheets/ui/Copy/GameMode.h"
#include "game/data/sheets/ui/Copy/Setup.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/profile/UserSettingsData.h"
#include "game/vehicle/assembly/VehicleDescriptor.h"
#include "toolkit/framework/UIColors.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/events/EventTexts.h"
#include "ui/events/LiveEventHeader.h"
#include "ui/events/LiveEventProgressBar.h"
#include "ui/settings/HelpShiftInfoButton.h"

using namespace engine;
using State = ChainEventInfo::EventState;

// ---- a race

REGISTER(ChainRaceEntry);

void ChainRaceEntry::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(background);
  FIELD(raceIndexLabel);
  FIELD(raceNameLabel);
  FIELD(racePBLabel);
  FIELD(raceScoreLabel);
  FIELD(racePBIcon);
}

// Returns "4.2 km", or the number of takedowns with their icon.
static std::string ScoreText(const DRace& race, float score) {
  if (race.IsModeDistance())
    return StringHelpers::FormatShort(double(DzMath::MetersToDistance(score))) + " <size=72%>" +
        UserSettingsData::DistanceUnitName() + "</size>";
  return StringHelpers::FormatShort(double(score)) + "  <size=68%><sprite name=Takedown_Icon></size>";
}

// Turns "L.A. RIVER" into "L.A. River".
static std::string Capitalised(const std::string& name) {
  std::string text;
  size_t begin = 0;
  while (begin < name.size()) {
    const bool beginsWord = !begin || name[begin - 1] == ' ' || name[begin - 1] == '.';
    size_t end = begin + 1;
    while (end < name.size() && (name[end] & 0xC0) == 0x80) ++end;  // a letter may have several bytes
    const std::string letter = name.substr(begin, end - begin);
    text += beginsWord ? ToUpper(letter) : ToLower(letter);
    begin = end;
  }
  return text;
}

void ChainRaceEntry::Setup(int raceRank, const ChainEventProgressData& race) {
  using enum ChainEventProgressData::ProgressState;
  const bool isNext = race.State() == Current;
  const Color color = isNext ? UIColors::HUD_Yellow : UIColors::Font_White;
  const DRace& definition = *race.Race();
  const std::string name = definition.Split()[0];
  object->SetActive(true);
  raceIndexLabel->SetText(StringHelpers::TwoDigits(raceRank));
  raceNameLabel->SetText(isNext ? ToUpper(name) : Capitalised(name));
  for (auto& label : {raceIndexLabel, raceNameLabel, raceScoreLabel}) label->SetColor(color);
  background->SetAlpha(isNext ? 1 : .5f);

  // personalBest: the best score of the next race, or by how much a completed race has been improved
  std::string score = "- - -", personalBest;
  if (isNext && race.BestScore() > 0) personalBest = ScoreText(definition, race.BestScore());
  if (race.State() == Completed) {
    // A distance race shows the best score of all attempts at the event, a takedown race that of the current one.
    score = ScoreText(definition, definition.IsModeDistance() ? race.BestScore() : race.CurrentScore());
    if (race.PreviousScore() > 0 && race.PreviousScore() < race.CurrentScore())
      personalBest = "+" + ScoreText(definition, race.CurrentScore() - race.PreviousScore());
  }
  raceScoreLabel->SetText(score);
  racePBLabel->SetText(personalBest);
  racePBLabel->SetColor(isNext ? UIColors::HUD_Yellow : UIColors::Font_Green);
  racePBLabel->object->SetActive(!personalBest.empty());
  racePBIcon->SetActive(!personalBest.empty() && !isNext);
}

// ---- the panel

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
  if (chain->HasEnteredEvent()) eventHeader->ShowHelp(event.supportArticle);
  for (auto& infoButton : {winInfoButton, caseInfoButton}) infoButton->SetArticle(event.supportArticle);

  if (chain->State() == State::Locked) ShowLocked(*chain);
  else if (chain->State() == State::Completed) SetupRacesContainer(*chain);
  else if (chain->State() == State::Open && chain->HasEnteredEvent()) {
    ShowProgress();
    SetupRacesContainer(*chain);
  } else if (chain->State() == State::Open) ShowInvitation(*chain);
}

void ChainEventPanel::ShowProgress() { progressBar->SetupEventBar(LiveEventData(), LiveEventProgressBar::Style::Complex); }

void ChainEventPanel::ShowLocked(const ChainEventInfo& chain) {
  rewardPileImage->SetActive(true);
  SetupWinLabel(chain);
  if (chain.IsRestrictedByGaragePower()) ShowGaragePowerRestriction(chain.Data()->userLevelRequired);
  const auto& requiredChain = chain.Requirements().chainEventRequired;
  mustCompleteChapterContainer->SetActive(bool(requiredChain));
  // All chapters have the same name, so their difficulty is added.
  if (requiredChain)
    mustCompleteChapterLabel->SetText(UICopy::ChainEvent_CompleteToUnlock()->Vars(
        requiredChain->GameMode()->NameSplit() + " - " + EventTexts::Difficulty(*requiredChain)));
}

void ChainEventPanel::ShowInvitation(const ChainEventInfo& chain) {
  const bool isFirstTime = chain.Progress().empty() || chain.Progress().back()->BestScore() <= 0;
  if (chain.IsRestrictedByGaragePower()) ShowGaragePowerRestriction(chain.Data()->userLevelRequired);
  if (isFirstTime) {
    rewardPileImage->SetActive(true);
    return SetupWinLabel(chain);
  }
  ShowProgress();
  ShowRecap(chain);
}

void ChainEventPanel::ShowRecap(const ChainEventInfo& chain) {
  recapContainer->SetActive(true);
  if (const Row<DCase> prize = DCase::GetCase(chain.Data()->prizeCaseType)) caseImage->SetTexture(prize->GetTexture());
  const Row<DChainRace> firstRace = chain.Progress()[0]->Race();
  if (firstRace && firstRace->IsModeDistance()) {
    const std::string distance = StringHelpers::FormatShort(double(DzMath::MetersToDistance(float(chain.TotalBestScore()))));
    recapLabel->SetText(UICopy::ChainEvent_Vorlan_EventPartial()->Vars(
        distance + "<size=68%>" + UserSettingsData::DistanceUnitName() + "<size=100%>"));
  } else recapLabel->SetText(UICopy::ChainEvent_Dresk_EventPartial()->Vars(chain.TotalBestScore()));
}

void ChainEventPanel::SetupWinLabel(const ChainEventInfo& chain) {
  if (chain.Progress().empty()) return;
  const Row<DCar> car = chain.Data()->GetPlayerCar(chain.Progress()[0]->Race()).CarData();
  if (!car) return;
  int prizes = 0;
  for (auto& prize : chain.Prizes()) prizes += int(prize.total);
  winContainer->SetActive(true);
  winLabel->SetText("<color=#ffda00>" + UICopy::Setup_SpecialEvents_Win()->copy() + "</color>");
  subWinLabel->SetText(UICopy::ChainEvent_DriveAndSurvive()->Vars(car->NameSplit(), prizes));
}

void ChainEventPanel::SetupRacesContainer(const ChainEventInfo& chain) {
  racesContainer->SetActive(true);
  for (auto& row : rows)
    if (row) row->object->Destroy();
  rows.clear();
  raceEntryToClone->object->SetActive(false);
  if (chain.Progress().empty()) return;
  const Row<DChainRace> firstRace = chain.Progress()[0]->Race();
  pointsUnitLabel->SetText(
      (firstRace && firstRace->IsModeDistance() ? UICopy::GameMode_DailyChallenge() : UICopy::GameEnd_Takedowns())->copy());
  pbLabel->object->SetActive(chain.Progress()[0]->HasPreviousScore());
  for (auto& race : chain.Progress()) {
    if (!race->Race()) continue;  // this version of the game doesn't know the race
    rows.push_back(raceEntryToClone->object->Copy(raceEntryToClone->object->Parent())->Get<ChainRaceEntry>());
    rows.back()->Setup(int(rows.size()), *race);
  }
}
