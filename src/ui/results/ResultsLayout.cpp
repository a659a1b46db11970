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
//
// Dialogue and tips take the car's place in the left column. If there are too many earnings, they cover the car.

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

// ---- the columns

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
  constexpr float aboveButtons = 232;  // units; the upper edge of ButtonsContainer (200), and a gap (32)
  if (module->EndRaceDialogue()) return TopWithGap(*convoPlace);
  if (hotTips->object->IsSwitchedOn()) return TopWithGap(hotTips->rect);
  return aboveButtons;
}

// ---- earnings and car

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

ResultsLayout::CarPlace ResultsLayout::PlaceOfCar() const {
  if (Canvas::shape == eShape::Landscape) {
    if (module->HasRoomOnTheLeft()) return CarPlace::BelowResults;
    return DoAllEarningsFit() ? CarPlace::BelowEarnings : CarPlace::Covered;
  }
  constexpr float fractionBelowCar = .43f;  // share of the screen's height that is below the car in the outro scene
  const float heightBelowCar = fractionBelowCar * module->object->Get<RectTransform>()->Height() - BottomOfResults();
  return DoAllEarningsFit() && FullEarningsHeight() <= heightBelowCar ? CarPlace::AboveEarnings : CarPlace::Covered;
}

bool ResultsLayout::WillCoverCar() const {
  const Ref<KovraEngine::RaceCinematics> cinematics = KovraEngine::RaceCinematics::InstanceOrDefault();
  const bool drivesIn = cinematics && cinematics->ActiveOutroAnimation();
  return drivesIn && PlaceOfCar() == CarPlace::Covered;
}

// Makes the earnings as high as their rows, so that the car below them remains visible. If the rows don't fit, or if the car is in
// the other column, the earnings take all the space that is left.
void ResultsLayout::FitEarnings() {
  constexpr float automatic = -1;  // the layout determines the length
  const CarPlace car = PlaceOfCar();
  viewOfCar->object->SetActive(car == CarPlace::AboveEarnings);

  const Ref<LayoutElement> earnings = bonusesContainer->object->Get<LayoutElement>();
  const bool takesAllSpace = car == CarPlace::BelowResults || !DoAllEarningsFit();
  earnings->SetSize({automatic, takesAllSpace ? automatic : FullEarningsHeight()});
  earnings->SetGrow(takesAllSpace ? 1 : 0);
}

// If the list of earnings has to scroll, lowers its upper edge so that a whole number of rows fits. Otherwise the first visible row
// would be cut off when the list is scrolled to the end.
void ResultsLayout::UpdateEarningsList() {
  if (module->EarningRows().empty()) return;
  const float rowHeight = module->EarningRows().front()->rect.Height();
  const float availableHeight = bonusesContainer->Height() - earningsHeading - earningsTotal;
  const bool scrolls = rowHeight * float(module->EarningRows().size()) > availableHeight;

  const bool isLaidOut = availableHeight > rowHeight;
  if (isLaidOut) {
    const float partialRow = scrolls ? std::fmod(availableHeight, rowHeight) : 0;  // left over after whole rows
    RectTransform& list = earningsList->rect;
    list.SetOffsetMax({list.OffsetMax().x, -earningsHeading - partialRow});
  }
  moreAbove->SetActive(scrolls && earningsList->Content()->AnchoredPosition().y > rowHeight / 2);
}

}  // namespace UI
