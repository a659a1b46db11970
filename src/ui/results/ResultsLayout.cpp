#include "ui/results/ResultsLayout.h"
#include <cmath>
#include "engine/core/Declaration.h"
#include "game/race/cinematics/RaceCinematics.h"
#include "game/race/cinematics/RaceFinishAnimation.h"
#include "ui/dialogue/HotTipsCarousel.h"
#include "ui/results/EndResultsModule.h"

using namespace engine;

namespace UI {

// How the results share the screen with the car, which stands in the scene behind:
//
//   Portrait              Landscape with leaderboard    Landscape without leaderboard
//   title                 title    leaderboard          title    earnings
//   results               results  earnings             results  car
//   leaderboard           car
//   car
//   earnings
//   dialogue or buttons

// Heights in GameEndScreen.json, in units
constexpr float earningsHeading = 64;     // above EarningsList
constexpr float earningsTotal = 100;      // below EarningsList
constexpr float leaderboardHeading = 68;  // Headers (40), and the gap below the leaderboard (28)
constexpr float driverRow = 110;          // widgets/board-row (100), and the gap to the next one (10)

void ResultsLayout::Declare(Declaration& d) {
  FIELD(columns);
  FIELD(leaderboard);
  FIELD(bonusesContainer);
  FIELD(earningsList);
  FIELD(moreAbove);
  FIELD(viewOfCar);
  FIELD(convoPlace);
  FIELD(hotTips);
}

void ResultsLayout::Update() {
  StackColumns();
  FitEarnings();
}

void ResultsLayout::Freeze() {
  LayOutAll(columns.front()->rect);  // laid out first, since in portrait the second column begins where the first one ends
  Update();
  LayOutAll(columns.back()->rect);
  for (auto& column : columns) column->SetEnabled(false);
}
void ResultsLayout::Unfreeze() {
  Update();
  for (auto& column : columns) column->SetEnabled(true);
}

// In portrait, places the second column below the first one. In landscape, the template places it.
void ResultsLayout::StackColumns() {
  if (Canvas::shape != eShape::Portrait) return;
  constexpr float gap = 36;  // units
  const RectTransform& upper = columns.front()->rect;
  RectTransform& lower = columns.back()->rect;
  lower.SetOffsetMax({lower.OffsetMax().x, upper.AnchoredPosition().y - upper.Height() - gap});
  lower.SetOffsetMin({lower.OffsetMin().x, BottomOfResults()});
}

// Returns the upper edge of a part at the bottom of the screen, plus the gap to the results above it.
static float TopWithGap(const RectTransform& rect) {
  constexpr float gap = 24;  // units
  return rect.OffsetMin().y + rect.Height() + gap;
}

// The results end above the dialogue, the tips or the buttons. A dialogue counts even before it opens, since it would cover them.
float ResultsLayout::BottomOfResults() const {
  constexpr float aboveButtons = 232;  // units; the upper edge of ButtonsContainer, and a gap
  if (module->EndRaceDialogue()) return TopWithGap(*convoPlace);
  if (hotTips->object->IsSwitchedOn()) return TopWithGap(hotTips->rect);
  return aboveButtons;
}

bool ResultsLayout::IsCarBesideResults() const { return Canvas::shape == eShape::Landscape && module->HasRoomOnTheLeft(); }

float ResultsLayout::FullEarningsHeight() const {
  float height = earningsHeading + earningsTotal;
  for (auto& row : module->EarningRows()) height += row->rect.Height();
  return height;
}

// Returns true if all rows fit into their column, together with the leaderboard and, in landscape, the car below them.
bool ResultsLayout::DoAllEarningsFit() const {
  constexpr float carHeight = 320;  // units
  float availableHeight = columns.back()->rect.Height();
  if (leaderboard->object->IsActive()) availableHeight -= leaderboardHeading + driverRow * float(leaderboard->leadersCount());
  if (Canvas::shape == eShape::Landscape) availableHeight -= carHeight;
  return FullEarningsHeight() <= availableHeight;
}

// Returns true in portrait if the earnings fit between the car and the dialogue or buttons below.
bool ResultsLayout::AreEarningsBelowCar() const {
  constexpr float fractionBelowCar = .43f;  // share of the screen's height that is below the car in the outro scene
  if (Canvas::shape != eShape::Portrait) return false;
  const float availableHeight = fractionBelowCar * module->object->Get<RectTransform>()->Height() - BottomOfResults();
  return DoAllEarningsFit() && FullEarningsHeight() <= availableHeight;
}

// Returns true if the earnings will cover the car, which drives in and stops behind them in the outro scene.
bool ResultsLayout::WillCoverCar() const {
  const Ref<KovraEngine::RaceCinematics> cinematics = KovraEngine::RaceCinematics::InstanceOrDefault();
  if (!cinematics || !cinematics->ActiveOutroAnimation()) return false;
  if (Canvas::shape == eShape::Portrait) return !AreEarningsBelowCar();
  return !IsCarBesideResults() && !DoAllEarningsFit();
}

// Makes the earnings as high as their rows, so that the car below them remains visible. If the rows don't fit, or if the car stands
// beside the results, the earnings take all the space that is left.
void ResultsLayout::FitEarnings() {
  constexpr float automatic = -1;                       // no fixed size
  viewOfCar->object->SetActive(AreEarningsBelowCar());  // a spacer, through which the car can be seen
  const Ref<LayoutElement> layout = bonusesContainer->object->Get<LayoutElement>();
  const bool isHeightFixed = !IsCarBesideResults() && DoAllEarningsFit();
  const float height = isHeightFixed ? FullEarningsHeight() : automatic;
  const float grow = isHeightFixed ? 0 : 1;  // 1: takes the remaining space
  if (layout->Size() == Vector2(automatic, height)) return;
  layout->SetSize({automatic, height});
  layout->SetGrow(grow);
}

// If the list of earnings has to scroll, lowers its upper edge so that a whole number of rows fits. Otherwise the first visible row
// would be cut off when the list is scrolled to the end.
void ResultsLayout::ShowWholeRows() {
  if (module->EarningRows().empty()) return;
  const float rowHeight = module->EarningRows().front()->rect.Height();
  const float availableHeight = bonusesContainer->Height() - earningsHeading - earningsTotal;
  const bool scrolls = rowHeight * float(module->EarningRows().size()) > availableHeight;
  const float partialRow = scrolls && rowHeight > 0 ? std::fmod(availableHeight, rowHeight) : 0;  // left over after whole rows
  const float topOffset = -earningsHeading - partialRow;
  RectTransform& list = earningsList->rect;
  const bool hasRoom = availableHeight > rowHeight;  // false before the first layout
  if (hasRoom && list.OffsetMax().y != topOffset) list.SetOffsetMax({list.OffsetMax().x, topOffset});
  moreAbove->SetActive(scrolls && earningsList->Content()->AnchoredPosition().y > rowHeight / 2);
}

}  // namespace UI
