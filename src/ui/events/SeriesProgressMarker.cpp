#include "ui/events/SeriesProgressMarker.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Static.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/cases/CaseInfoTooltip.h"

using namespace engine;

REGISTER(SeriesProgressMarker);

void SeriesProgressMarker::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(cashIcon);
  FIELD(caseIcon);
  FIELD(cardsIcon);
  FIELD(backgroundBlack);
  FIELD(backgroundGold);
  FIELD(buttonComponent);
  FIELD(topLabel);
}

void SeriesProgressMarker::AtCreation() {
  buttonComponent->onPressDown.Add<&SeriesProgressMarker::OnMarkerButtonPressed>(this);
  buttonComponent->onClick.Add<&SeriesProgressMarker::OnMarkerButtonClicked>(this);
}

void SeriesProgressMarker::SetupRound(const SpecialEventInfo& series, Row<DLadderRound> round) {
  topLabel->object->SetActive(false);
  buttonComponent->SetEnabled(false);  // the prizes of chapters have no tooltip
  if (series.IsCaseClaimable(round)) Show(caseIcon, State::Claimable);
  else if (series.IsRoundComplete(round)) Show(caseIcon, State::AlreadyClaimed);
  else Show(caseIcon, State::Locked);
}

void SeriesProgressMarker::SetupPrize(
    const ChainEventInfo& chain, const ChainEventPrizeData& prize, const std::string& scoreNeeded) {
  prizeCase = prize.caseInfo;
  topLabel->object->SetActive(true);
  topLabel->SetText(scoreNeeded);
  // A prize looks claimable as soon as its score is reached, although it can't be claimed before the end of the attempt.
  const bool isReached = chain.HasEnteredEvent() && prize.required <= float(chain.TotalBestScore());
  Show(cardsIcon, isReached ? State::Claimable : State::Locked);  // the case contains upgrade cards
}

void SeriesProgressMarker::Show(Ref<CanvasGroup> visibleIcon, State state) {
  for (auto& icon : {cashIcon, caseIcon, cardsIcon}) icon->object->SetActive(icon == visibleIcon);
  visibleIcon->SetAlpha(state == State::AlreadyClaimed ? .5f : 1);
  backgroundGold->SetActive(state == State::Claimable);
  backgroundBlack->SetActive(state != State::Claimable);
}

// ---- the tooltip, which all markers share

// The marker that was touched last: if a tooltip is open, it belongs to this marker.
static Static<Ref<SeriesProgressMarker>> lastTouchedMarker;

// Closes the tooltip of another marker at once, so that this tap can open the one of this marker. If that is open already, the tap
// closes it.
void SeriesProgressMarker::OnMarkerButtonPressed() {
  if (lastTouchedMarker != this) UI::CaseInfoTooltipManager::HideForNextTap();
  lastTouchedMarker = this;
}

void SeriesProgressMarker::OnMarkerButtonClicked() {
  if (!prizeCase) return;
  // The tooltip opens above the marker, so that its neighbours can still be tapped.
  const Vector3 tooltipPosition = rect.TransformPoint(Vector3(rect.Rect().At({.5f, 1}), 0));
  const Ref<SceneObject> markerContainer = object->Parent();
  const Ref<SceneObject> progressBar = markerContainer->Parent();
  UI::CaseInfoTooltipManager::Show(*prizeCase, tooltipPosition, progressBar, UI::CaseInfoTooltip::Direction::Up);
}
