#include "ui/events/LiveEventProgressBar.h"
#include "core/DzMath.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/ui/Copy/Popup.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/meta/events/CommunityEventInfo.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/events/SeriesProgressMarker.h"

using namespace engine;

REGISTER(LiveEventProgressBar);

void LiveEventProgressBar::Declare(Declaration& d) {
  ProgressBar::Declare(d);
  FIELD(progressBarIcon);
  FIELD(progressFill_Bottom);
  FIELD(seriesProgressMarkerToClone);
  FIELD(seriesButtonsContainer);
}

void LiveEventProgressBar::SetupEventBar(const Shared<LiveEventInfo>& event, Style style) {
  object->SetActive(true);
  CleanButtons();
  HideBottomBar();
  seriesProgressMarkerToClone->object->SetActive(false);
  percentage.reset();
  if (style == Style::Simple) return SetupSimpleEventBar(*event);
  if (const auto* series = dynamic_cast<SpecialEventInfo*>(event.get())) SetupSpecialEventBar(*series);
  if (const auto* chain = dynamic_cast<ChainEventInfo*>(event.get())) SetupChainEventBar(*chain);
}

// ---- the simple style

void LiveEventProgressBar::SetupSimpleEventBar(const LiveEventInfo& event) {
  if (const auto* challenge = dynamic_cast<const ChallengeInfo*>(&event)) ShowEarnedCash(*challenge);
  else if (const auto* series = dynamic_cast<const SpecialEventInfo*>(&event)) ShowCompletedRaces(*series);
  else if (const auto* community = dynamic_cast<const CommunityEventInfo*>(&event)) ShowTotalOfAllPlayers(*community);
  else object->SetActive(false);
}

void LiveEventProgressBar::ShowEarnedCash(const ChallengeInfo& challenge) {
  ShowIcon("icon/cash");
  const float cap = float(challenge.CashCap());
  const bool isCapReached = cap > 0 && !challenge.CanEarnCash();
  if (!isCapReached) return FillTo(float(challenge.TotalCashCapAwarded()), cap);
  const auto showLimitReached = To(this, [this] { SetLabel(UICopy::Popup_Challenges_Limit_Reached()->copy()); });
  FillTo(cap, cap, showLimitReached);
}

void LiveEventProgressBar::ShowCompletedRaces(const SpecialEventInfo& series) {
  ShowIcon("icon/flag");
  FillTo(float(series.GetTotalProgress()), float(series.GetRacesTotal()));
}

void LiveEventProgressBar::ShowTotalOfAllPlayers(const CommunityEventInfo& community) {
  ShowIcon("race/Takedown");
  const float total = float(community.CurrentTotal());
  const float target = float(community.Target());
  percentage = target > 0 ? 100 * total / target : 0;
  FillTo(total, target);
}

// ---- series. A series is called special event in names, and its chapters rounds.

void LiveEventProgressBar::SetupSpecialEventBar(const SpecialEventInfo& series) {
  constexpr float markerOffset = -10;  // units; chosen by eye
  const auto& rounds = series.SpecialEvent()->rounds;
  size_t racesSoFar = 0;
  for (const Row<DLadderRound> round : rounds) {
    if (round == rounds.back()) break;  // the prize of the last round is the car, which has no marker
    racesSoFar += round->races.size();
    AddMarker(float(racesSoFar) / float(series.GetRacesTotal()), markerOffset)->SetupRound(series, round);
  }
  ShowCompletedRaces(series);
}

// ---- chain events. Players can drive the races of a chain event several times. Each time through them is an attempt, and the best
// score of each race counts.

// Returns the total score before the current attempt. Races without an earlier score, as in the first attempt, count with their
// current one.
static float TotalBeforeAttempt(const ChainEventInfo& chain) {
  float total = 0;
  for (auto& race : chain.Progress()) total += race->HasPreviousScore() ? race->PreviousScore() : race->BestScore();
  return total;
}

// Returns true if the player has begun to drive the races again.
static bool IsInFurtherAttempt(const ChainEventInfo& chain) {
  const auto& firstRace = *chain.Progress().front();
  const bool isFirstRaceDriven = firstRace.Race() != chain.GetNextRace();
  return firstRace.HasPreviousScore() && isFirstRaceDriven;
}

// Shows the total score. During a further attempt, the lower bar shows it as well. If the scores are distances, the main bar then
// ends at the total before the attempt, so that the lower bar is longer by what the attempt has added.
void LiveEventProgressBar::SetupChainEventBar(const ChainEventInfo& chain) {
  ShowIcon("icon/flag");
  if (chain.Prizes().empty() || chain.Progress().empty()) return FillTo(0, 0);  // an empty bar
  AddPrizeMarkers(chain);
  const float target = chain.Prizes().back().required;
  const float total = float(chain.TotalBestScore());
  if (IsInFurtherAttempt(chain)) SetupBottomBar(target > 0 ? Clamp01(total / target) : 1);
  if (!chain.IsAboutDistance()) return FillTo(total, target);
  FillToDistance(TotalBeforeAttempt(chain), target);
  UpdateLabelAfterDalay(DzMath::MetersToDistance(total), DzMath::MetersToDistance(target));  // shows the total at the end
}

void LiveEventProgressBar::AddPrizeMarkers(const ChainEventInfo& chain) {
  for (const ChainEventPrizeData& prize : chain.Prizes()) {
    const std::string scoreNeeded = chain.IsAboutDistance()
        ? StringHelpers::FormatDistanceOnDecimal(prize.required)
        : StringHelpers::FormatValueCommas(prize.required) + " <size=68%><sprite name=Takedown_Icon></size>";
    AddMarker(prize.percentage)->SetupPrize(chain, prize, scoreNeeded);
  }
}

// ---- the bar

void LiveEventProgressBar::FillTo(float value, float max, Callback<> onFilled) {
  Setup(max);
  FillFromStart(value, std::move(onFilled));
}

void LiveEventProgressBar::FillToDistance(float meters, float maxMeters) {
  Setup(DzMath::MetersToDistance(maxMeters), /*minValue=*/0, /*labelIsInt=*/false);
  FillFromStart(DzMath::MetersToDistance(meters));
}

void LiveEventProgressBar::FillFromStart(float value, Callback<> onFilled) {
  SetProgress(0);
  AnimateToValue(value, std::move(onFilled), /*overrideAnimDuration=*/1);
}

void LiveEventProgressBar::SetProgress(float value) {
  ProgressBar::SetProgress(value);
  if (percentage) SetLabel(StringHelpers::FormatShort(double(*percentage)) + "%");
}

void LiveEventProgressBar::ShowIcon(const std::string& sprite) {
  progressBarIcon->object->SetActive(true);
  progressBarIcon->SetSprite(sprite);
}

// ---- the second bar

void LiveEventProgressBar::HideBottomBar() {
  progressFill_Bottom->object->SetActive(false);
  Tween::KillAll(progressFill_Bottom);
}

void LiveEventProgressBar::SetupBottomBar(float fraction) {
  progressFill_Bottom->object->SetActive(true);
  progressFill_Bottom->SetValue(0);
  const auto setValue = [bar = progressFill_Bottom](float to) { bar->SetValue(to); };
  Tween::Value(progressFill_Bottom, /*from=*/0, fraction, /*duration=*/2, setValue)->SetEase(Ease::Linear);
}

// ---- markers

void LiveEventProgressBar::CleanButtons() {
  for (auto& marker : markers) marker->object->Destroy();
  markers.clear();
}

Ref<SeriesProgressMarker> LiveEventProgressBar::AddMarker(float fraction, float offsetX) {
  const auto marker = seriesProgressMarkerToClone->object->Copy(seriesButtonsContainer->object)->Get<SeriesProgressMarker>();
  marker->object->SetActive(true);
  markers.push_back(marker);
  // Anchored by a fraction, since the bar's length depends on the orientation.
  RectTransform& place = marker->rect;
  place.SetAnchorMin({fraction, place.AnchorMin().y});
  place.SetAnchorMax({fraction, place.AnchorMax().y});
  place.SetAnchoredPosition({offsetX, place.AnchoredPosition().y});
  return marker;
}
