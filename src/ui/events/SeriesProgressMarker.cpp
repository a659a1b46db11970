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
  buttonComponent->SetEnabled(false);  // the prizes of chapters have no tooltip

  const int current = series.CurrentRoundIndex();
  const bool isLastCompleted = round == current - 1;  // only the last completed chapter can have an unclaimed case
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
  const bool isReached = chain.HasEnteredEvent() && prize.required <= float(chain.TotalBestScore());
  // Claimable prizes are golden; these can only be claimed at the event's end. Their cases contain upgrade cards.
  Show(cardsIcon, isReached ? State::Claimable : State::Locked);
}

// The marker whose tooltip may be open. Any touch closes a tooltip. If another marker is touched, the old tooltip has to close at
// once, so that the same tap can open the tooltip of the new marker.
static Static<Ref<SeriesProgressMarker>> lastTapped;

void SeriesProgressMarker::OnMarkerButtonPressed() {
  if (lastTapped != this) UI::CaseInfoTooltipManager::HideForNextTap();
  lastTapped = this;
}
void SeriesProgressMarker::OnMarkerButtonClicked() {
  if (!prizeCase) return;
  // The tooltip opens above the marker, so that its neighbours can still be tapped.
  const Vector3 tooltipPosition = rect.TransformPoint(Vector3(rect.Rect().At({.5f, 1}), 0));
  const Ref<SceneObject> markerContainer = object->Parent(), progressBar = markerContainer->Parent();
  UI::CaseInfoTooltipManager::Show(*prizeCase, tooltipPosition, progressBar, UI::CaseInfoTooltip::Direction::Up);
}
