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
  for (size_t at = 0, next; at < name.size(); at = next) {
    const bool beginsWord = !at || name[at - 1] == ' ' || name[at - 1] == '.';
    next = at + 1;
    while (next < name.size() && (name[next] & 0xC0) == 0x80) ++next;  // a letter may have several bytes
    const std::string letter = name.substr(at, next - at);
    text += beginsWord ? ToUpper(letter) : ToLower(letter);
  }
  return text;
}

void ChainRaceEntry::Setup(int raceRank, const ChainEventProgressData& race) {
  using enum ChainEventProgressData::ProgressState;
  const bool isNext = race.State() == Current;
  const Colour colour = isNext ? UIColors::HUD_Yellow : UIColors::Font_White;
  const DRace& rules = *race.Race();
  const std::string name = rules.Split()[0];
  object->SetActive(true);
  raceIndexLabel->SetText(StringHelpers::TwoDigits(raceRank));
  raceNameLabel->SetText(isNext ? ToUpper(name) : Capitalised(name));
  for (auto& label : {raceIndexLabel, raceNameLabel, raceScoreLabel}) label->SetColor(colour);
  background->SetAlpha(isNext ? 1 : .5f);

  std::string score = "- - -", best;
  if (isNext && race.BestScore() > 0) best = ScoreText(rules, race.BestScore());
  if (race.State() == Completed) {
    score = ScoreText(rules, rules.IsModeDistance() ? race.BestScore() : race.CurrentScore());  // distances keep the best score
    if (race.PreviousScore() > 0 && race.PreviousScore() < race.CurrentScore())
      best = "+" + ScoreText(rules, race.CurrentScore() - race.PreviousScore());
  }
  raceScoreLabel->SetText(score);
  racePBLabel->SetText(best);
  racePBLabel->SetColor(isNext ? UIColors::HUD_Yellow : UIColors::Font_Green);
  racePBLabel->object->SetActive(!best.empty());
  racePBIcon->SetActive(!best.empty() && !isNext);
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

void ChainEventPanel::Fill() {
  const auto chain = std::dynamic_pointer_cast<ChainEventInfo>(LiveEventData());
  const DChainEvent& event = *chain->Data();
  SetBackground(event.characterId);
  SetCarOverlay(event.characterId);
  SetCharacterOverlay(event.characterId);
  SetupSponsorSocialLink(event.sponsorURL, event.socialCopy);
  if (chain->HasEnteredEvent()) eventHeader->ShowHelp(event.supportArticle);
  for (auto& help : {winInfoButton, caseInfoButton}) help->SetArticle(event.supportArticle);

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
  const auto& needed = chain.Requirements().chainEventRequired;
  mustCompleteChapterContainer->SetActive(bool(needed));
  // All chapters have the same name, so their difficulty is added.
  if (needed)
    mustCompleteChapterLabel->SetText(
        UICopy::ChainEvent_CompleteToUnlock()->Vars(needed->GameMode()->NameSplit() + " - " + EventTexts::Difficulty(*needed)));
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
  const Row<DChainRace> first = chain.Progress()[0]->Race();
  if (first && first->IsModeDistance()) {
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
  subWinLabel->SetText(UICopy::ChainEvent_DriveAndSurvive()->Vars(car->GetCopySplit(0, false), prizes));
}

void ChainEventPanel::SetupRacesContainer(const ChainEventInfo& chain) {
  racesContainer->SetActive(true);
  for (auto& row : rows)
    if (row) row->object->Destroy();
  rows.clear();
  raceEntryToClone->object->SetActive(false);
  if (chain.Progress().empty()) return;
  const Row<DChainRace> first = chain.Progress()[0]->Race();
  pointsUnitLabel->SetText(
      (first && first->IsModeDistance() ? UICopy::GameMode_DailyChallenge() : UICopy::GameEnd_Takedowns())->copy());
  pbLabel->object->SetActive(chain.Progress()[0]->HasPreviousScore());
  for (auto& race : chain.Progress()) {
    if (!race->Race()) continue;  // this version of the game doesn't know the race
    rows.push_back(raceEntryToClone->object->Copy(raceEntryToClone->object->Parent())->Get<ChainRaceEntry>());
    rows.back()->Setup(int(rows.size()), *race);
  }
}
