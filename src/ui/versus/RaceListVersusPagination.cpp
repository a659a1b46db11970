/*
 * Shows one dot for each league and keeps the dots in step with the player's league and the card
 * in view. The pagination stores both indices. A change of either, of the number of dots or of the
 * orientation ends in RefreshItems, which gives each dot its state and highlight again. The dot
 * turns these into colours, a badge and an animated scale.
 */
#include "ui/versus/RaceListVersusPagination.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

namespace UI::Home {

REGISTER(RaceListVersusPaginationDot);
REGISTER(RaceListVersusPagination);

// ---- a dot

void RaceListVersusPaginationDot::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(line);
  FIELD(commonBackground);
  FIELD(leagueBackground);
  FIELD(container);
  FIELD(leagueContainer);
  FIELD(leagueLabel);
}

void RaceListVersusPaginationDot::Initialize(int league, float lineWidth) {
  line->object->SetActive(lineWidth > 0);
  line->rect.SetWidth(lineWidth);
  // Leagues are counted from 0 but shown from 1.
  leagueLabel->SetText(StringHelpers::TwoDigits(league + 1));
}

void RaceListVersusPaginationDot::SetState(State to) {
  state = to;
  commonBackground->object->SetActive(state != State::League);
  leagueContainer->object->SetActive(state == State::League);
  ShowColors();
}

void RaceListVersusPaginationDot::ShowColors() {
  constexpr Color gray = Color::Hex(0x5A5A5A);
  constexpr Color blue = Color::Hex(0x0080FF);
  // With the player in league 2, the lines of dots 0 and 1 are blue, so they lead up to the badge.
  line->SetColor(state == State::Completed ? blue : gray);
  if (state == State::Completed) commonBackground->SetColor(isHighlighted ? Color::Hex(0x00A0FF) : blue);
  else if (state == State::Locked) commonBackground->SetColor(isHighlighted ? Color::Hex(0x787878) : gray);
  else leagueBackground->SetColor(isHighlighted ? Color::Hex(0xFFFFFF) : Color::Hex(0xC8C8C8));
}

void RaceListVersusPaginationDot::Highlight(bool to) {
  isHighlighted = to;
  ShowColors();
  // Ends a scaling that is still running, so that two tweens don't set the same scale after quick
  // swipes.
  Tween::KillAll(container);
  const float highlightScale = state == State::League ? 1.26f : 1.31f;  // the badge of the player's league is larger anyway
  Tween::Scale(container, to ? highlightScale : 1, .25f)->SetUnscaled();
}

// ---- all dots

void RaceListVersusPagination::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(spacing);
  FIELD(spacingLand);
  FIELD(container);
  FIELD(dotPrefab);
}

// Not in AtEnable, so that the dots also follow a rotation while another tab is open.
void RaceListVersusPagination::AtCreation() {
  ResponsiveOrientationTrigger::OnChanged.Add<&RaceListVersusPagination::OnOrientationChanged>(this);
}

void RaceListVersusPagination::Initialize(int leagues) {
  dotPrefab->object->SetActive(false);
  // Adds only the missing dots, so a repeated call creates no duplicates. A smaller number removes
  // none.
  while (int(items.size()) < leagues) {
    items.push_back(dotPrefab->object->Copy(container->object)->Get<RaceListVersusPaginationDot>());
    items.back()->object->SetActive(true);
  }
  RepositionDots();
}

// Arranges the dots: connected by lines in portrait format, close together in landscape format.
void RaceListVersusPagination::RepositionDots() {
  // Without dots, the unsigned size() - 1 below would wrap round to a huge number.
  if (items.empty()) return;
  const bool isPortrait = IsPortrait();
  const float width = dotPrefab->rect.Width();
  const float step = width + (isPortrait ? spacing : spacingLand);
  for (size_t i = 0; i < items.size(); ++i) {
    items[i]->Initialize(int(i), isPortrait && i + 1 < items.size() ? width + spacing : 0);
    items[i]->rect.SetAnchoredPosition({step * float(i), 0});
  }
  // The last dot has no gap after it: four dots of width 30 with gaps of 20 take 3 * 50 + 30 =
  // 180.
  container->SetWidth(step * float(items.size() - 1) + width);
  RefreshItems();
}

void RaceListVersusPagination::SetIndex(int to) {
  visibleLeague = to;
  RefreshItems();
}
void RaceListVersusPagination::SetCurrentLeague(int to) {
  playersLeague = to;
  RefreshItems();
}

void RaceListVersusPagination::RefreshItems() {
  using enum RaceListVersusPaginationDot::State;
  for (int i = 0; i < int(items.size()); ++i) {
    RaceListVersusPaginationDot& dot = *items[size_t(i)];
    if (i == playersLeague) dot.SetState(League);
    else dot.SetState(i < playersLeague ? Completed : Locked);
    // Has to follow SetState, since the scale depends on the state.
    dot.Highlight(i == visibleLeague);
  }
}

}  // namespace UI::Home
