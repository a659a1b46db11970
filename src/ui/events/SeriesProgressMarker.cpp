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

void SeriesProgressMarker::Show(Ref<CanvasGroup> visibleIcon, State state) {
  for (auto& icon : {cashIcon, caseIcon, cardsIcon}) icon->object->SetActive(icon == visibleIcon);
  visibleIcon->SetAlpha(state == State::AlreadyClaimed ? .5f : 1);
  backgroundGold->SetActive(state == State::Claimable);
  backgroundBlack->SetActive(state != State::Claimable);
}

void SeriesProgressMarker::SetupRound(const SpecialEventInfo& series, int round) {
  topLabel->object->SetActive(false);
  buttonComponent->SetEnabled(false);  // rounds have no tooltip

  const int current = series.CurrentRoundIndex();
  const bool isLastCompleted = round == current - 1;  // only its case can still be unclaimed
  State state = State::AlreadyClaimed;
  if (round >= current) state = State::Locked;
  else if (isLastCompleted && series.ClaimableCase()) state = State::Claimable;
  Show(caseIcon, state);
}

void SeriesProgressMarker::SetupPrize(const ChainEventInfo& chain, int prizeIndex, const std::string& scoreNeeded) {
  const ChainEventPrizeData& prize = chain.Prizes().at(size_t(prizeIndex));
  prizeCase = prize.caseInfo;
  topLabel->object->SetActive(true);
  topLabel->SetText(scoreNeeded);
  const bool isReached = chain.HasEnteredEvent() && prize.required <= float(chain.TotalBestScore());  // claimed at the event's end
  Show(cardsIcon, isReached ? State::Claimable : State::Locked);  // these cases contain upgrade cards
}

// The marker that was tapped last. Any touch closes the open tooltip. A tap on the tooltip's own marker does nothing else; a tap on
// another marker also opens the tooltip of that marker.
static Static<Ref<SeriesProgressMarker>> lastTapped;

void SeriesProgressMarker::OnMarkerButtonPressed() {
  if (lastTapped != this) UI::CaseInfoTooltipManager::HideForNextTap();
  lastTapped = this;
}
void SeriesProgressMarker::OnMarkerButtonClicked() {
  if (!prizeCase) return;
  // The tooltip opens above the marker, so that its neighbours can still be tapped.
  const Vector3 tooltipPosition = rect.TransformPoint(Vector3(rect.Rect().At({.5f, 1}), 0));
  const Ref<SceneObject> progressBar = object->Parent()->Parent();
  UI::CaseInfoTooltipManager::Show(*prizeCase, tooltipPosition, progressBar, UI::CaseInfoTooltip::Direction::Up);
}
