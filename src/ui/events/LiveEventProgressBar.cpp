#include "ui/events/LiveEventProgressBar.h"
#include "core/DzMath.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/text/NumberFormat.h"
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

void LiveEventProgressBar::AtDestruction() {
  ProgressBar::AtDestruction();
  Kill(bottomBarTween);
}

void LiveEventProgressBar::SetupEventBar(const Shared<LiveEventInfo>& event, Style style) {
  object->SetActive(true);
  CleanButtons();
  HideBottomBar();
  seriesProgressMarkerToClone->object->SetActive(false);
  percentage.reset();
  const auto chain = std::dynamic_pointer_cast<ChainEventInfo>(event);
  const auto series = std::dynamic_pointer_cast<SpecialEventInfo>(event);
  if (style == Style::Simple) SetupSimpleEventBar(*event);
  else if (chain) SetupChainEventBar(chain);
  else if (series) SetupSpecialEventBar(series);
}

// ---- the bar

void LiveEventProgressBar::FillTo(float value, float max, bool labelIsInt, Callback<> onFilled) {
  Setup(max, /*minValue=*/0, labelIsInt);
  SetProgress(0);
  AnimateToValue(value, std::move(onFilled), /*overrideAnimDuration=*/1);
}
void LiveEventProgressBar::SetProgress(float value) {
  ProgressBar::SetProgress(value);
  if (percentage) SetLabel(StringHelpers::FormatShort(double(*percentage)) + "%");
}
void LiveEventProgressBar::ShowIcon(const std::string& sprite) {
  progressBarIcon->object->SetActive(!sprite.empty());
  if (!sprite.empty()) progressBarIcon->SetSprite(sprite);
}

// ---- the second bar

void LiveEventProgressBar::HideBottomBar() {
  progressFill_Bottom->object->SetActive(false);
  Kill(std::exchange(bottomBarTween, nullptr));
}
void LiveEventProgressBar::SetupBottomBar(float fraction) {
  HideBottomBar();
  progressFill_Bottom->object->SetActive(true);
  progressFill_Bottom->SetValue(0);
  const auto getValue = [bar = progressFill_Bottom] { return bar->Value(); };
  const auto setValue = [bar = progressFill_Bottom](float to) { bar->SetValue(to); };
  bottomBarTween = Tween::Value<float>(progressFill_Bottom, getValue, setValue, fraction, /*duration=*/2);
  bottomBarTween->SetEase(Ease::Linear);
}

// ---- the simple style

void LiveEventProgressBar::SetupSimpleEventBar(const LiveEventInfo& event) {
  if (const auto* challenge = dynamic_cast<const ChallengeInfo*>(&event)) {
    ShowIcon("icon/cash");
    const int cap = challenge->CashCap();
    const bool isCapReached = cap > 0 && !challenge->CanEarnCash();
    const auto showLimitReached = To(this, [this] { SetLabel(UICopy::Popup_Challenges_Limit_Reached()->copy()); });
    if (isCapReached) FillTo(float(cap), float(cap), /*labelIsInt=*/true, showLimitReached);
    else FillTo(float(challenge->TotalCashCapAwarded()), float(cap));
  } else if (const auto* series = dynamic_cast<const SpecialEventInfo*>(&event)) {
    ShowIcon("icon/flag");
    FillTo(float(series->GetTotalProgress()), float(series->GetRacesTotal()));
  } else if (const auto* community = dynamic_cast<const CommunityEventInfo*>(&event)) {
    ShowIcon("race/Takedown");
    percentage = community->Target() > 0 ? 100 * float(community->CurrentTotal()) / float(community->Target()) : 0;
    FillTo(float(community->CurrentTotal()), float(community->Target()));
  } else object->SetActive(false);
}

// ---- prize markers

void LiveEventProgressBar::CleanButtons() {
  for (auto& marker : markers) marker->object->Destroy();
  markers.clear();
}

Ref<SeriesProgressMarker> LiveEventProgressBar::AddMarker(int index, float fraction, float offsetX) {
  const Ref<SceneObject> copy = seriesProgressMarkerToClone->object->Copy(seriesButtonsContainer->object);
  copy->name += "_" + std::to_string(index);
  copy->SetActive(true);
  markers.push_back(copy->Get<SeriesProgressMarker>());
  RectTransform& markerRect = markers.back()->rect;
  // Anchored by a fraction, since the bar's length depends on the orientation.
  markerRect.SetAnchorMin({fraction, markerRect.AnchorMin().y});
  markerRect.SetAnchorMax({fraction, markerRect.AnchorMax().y});
  markerRect.SetAnchoredPosition({offsetX, markerRect.AnchoredPosition().y});
  return markers.back();
}

// A series is called special event in names, and its chapters rounds. Adds a case at the end of each round except the last one,
// whose prize is the car.
void LiveEventProgressBar::SetupSpecialEventBar(const Shared<SpecialEventInfo>& series) {
  constexpr float markerOffset = -10;  // units
  ShowIcon("icon/flag");
  const auto& rounds = series->SpecialEvent()->rounds;
  const int total = series->GetRacesTotal();
  for (int i = 0, raceCount = 0; i + 1 < int(rounds.size()); ++i) {
    raceCount += int(rounds[size_t(i)]->races.size());
    AddMarker(i, float(raceCount) / float(total), markerOffset)->SetupRound(*series, i);
  }
  FillTo(float(series->GetTotalProgress()), float(total));
}

void LiveEventProgressBar::AddPrizeMarkers(const ChainEventInfo& chain) {
  for (int i = 0; i < int(chain.Prizes().size()); ++i) {
    const auto& prize = chain.Prizes()[size_t(i)];
    const std::string scoreNeeded = chain.IsAboutDistance()
        ? StringHelpers::FormatDistanceOnDecimal(prize.required)
        : StringHelpers::FormatValueCommas(prize.required) + " <size=68%><sprite name=Takedown_Icon></size>";
    AddMarker(i, prize.percentage)->SetupPrize(chain, i, scoreNeeded);
  }
}

// A player can drive the races of a chain event again. Each time through them is an attempt, and the best score of each race
// counts.

// Adds up the scores before the current attempt. A race that the attempt hasn't reached yet counts with its best score.
static float TotalBeforeAttempt(const ChainEventInfo& chain) {
  float total = 0;
  for (auto& race : chain.Progress()) total += race->HasPreviousScore() ? race->PreviousScore() : race->BestScore();
  return total;
}

// An event about takedowns simply fills the main bar to the total score. In an event about distance, the main bar and the label
// show the total before the current attempt; then the label changes to the total score. The second bar always shows the total
// score, so that its end sticks out by what the attempt has added.
void LiveEventProgressBar::SetupChainEventBar(const Shared<ChainEventInfo>& chain) {
  ShowIcon("icon/flag");
  if (chain->Prizes().empty() || chain->Progress().empty()) return FillTo(0, 0);  // an empty bar
  const float target = chain->Prizes().back().required;
  const float total = float(chain->TotalBestScore());
  AddPrizeMarkers(*chain);

  const auto& firstRace = *chain->Progress()[0];
  const bool isRepeated = firstRace.HasPreviousScore();
  const bool hasAttemptBegun = firstRace.Race() != chain->GetNextRace();
  const bool mayHaveImproved = isRepeated && hasAttemptBegun;
  if (mayHaveImproved) SetupBottomBar(target > 0 ? Clamp01(total / target) : 1);

  if (!chain->IsAboutDistance()) return FillTo(total, target);
  const float shownTarget = DzMath::MetersToDistance(target);  // in the player's unit, like the label
  FillTo(DzMath::MetersToDistance(TotalBeforeAttempt(*chain)), shownTarget, /*labelIsInt=*/false);
  UpdateLabelAfterDalay(DzMath::MetersToDistance(total), shownTarget);
}
