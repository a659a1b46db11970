// The popup that lists all versus leagues, with points and cases for each finishing position.
#include "tests/ui/versus/VersusPlayer.h"
#include "ui/cases/CaseInfoTooltip.h"
#include "ui/versus/VersusLeaguesPopup.h"

using namespace engine;

namespace {

// A test has to call OpenIn() first, because Leagues() and Contents() read the popup that it
// stores.
struct LeagueList : VersusPlayer {
  using Position = UI::Popups::VersusLeagueItemPrizeRow;  // a row of a league's table

  // Opens the list for a player who has just reached this league.
  void OpenIn(int league) {
    SetScore(League(league)->pointsToReach);
    popup = UI::Popups::VersusLeaguesPopup::Open(versus, info);
  }
  std::vector<Ref<UI::Popups::VersusLeagueItem>> Leagues() const {
    return popup->object->All<UI::Popups::VersusLeagueItem>(Scope::Descendants);
  }
  RectTransform& Contents() const { return RectOf(*popup->object->FindDescendant("Container")); }

  Ref<UI::Popups::VersusLeaguesPopup> popup;
};

TEST_F(LeagueList, ShowsWhichLeaguesAreCompleted) {
  OpenIn(2);
  std::string states;
  for (auto& league : Leagues()) {
    // The mark of the current league is checked first and decides alone. A league with neither
    // mark counts as completed.
    if (league->object->FindDescendant("CurrentLeagueElements")->IsActive()) states += "current ";
    else states += league->object->FindDescendant("LockedLeagueElements")->IsActive() ? "locked " : "completed ";
  }
  EXPECT_THAT(states, testing::StartsWith("completed current locked locked "));
}

TEST_F(LeagueList, ShowsThePointsForEachPosition) {
  OpenIn(2);
  std::vector<int> points;
  // Index 1 is the second league, as the vector counts from 0 but League() from 1. The order and
  // number of the rows have to match too.
  for (auto& position : Leagues()[1]->object->All<Position>(Scope::Descendants))
    points.push_back(std::stoi(TextOf(position->object, "PointsLabel")));
  EXPECT_EQ(points, League(2)->pointsPerPosition);
}

TEST_F(LeagueList, CanBeScrolledToItsEnd) {
  OpenIn(1);
  const RectTransform& last = Leagues().back()->rect;
  // Positions below the upper edge are negative, so subtracting adds the distance: an item 300
  // units high at y = -2000 ends at 2300, and the contents must be at least that high.
  const float lowerEdge = last.Height() - last.AnchoredPosition().y;  // units below the upper edge of the contents
  EXPECT_GE(Contents().Height(), lowerEdge);
}

TEST_F(LeagueList, CasesShowTheirContentsWhenTouched) {
  OpenIn(1);
  world::Play(1);
  const auto positions = popup->object->All<Position>(Scope::Descendants);
  const size_t winnerOfLeague1 = 0;
  // The rows of all leagues form one sequence. If the first league had four positions, the
  // winner's row of the second would have index 4.
  const size_t winnerOfLeague2 = League(1)->pointsPerPosition.size();
  for (const double touchDuration : {.1, 1.})
    for (const size_t position : {winnerOfLeague1, winnerOfLeague2, winnerOfLeague1}) {
      SCOPED_TRACE("row " + std::to_string(position) + ", touched for " + std::to_string(touchDuration) + " s");
      Input::TouchDown(0, PointerDispatcher::CenterOf(*positions[position]->object->FindDescendant("CaseButton")));
      world::Play(touchDuration);
      Input::TouchUp(0);
      // The tooltip has to outlast the touch, so it is looked up only after the finger has been
      // lifted for half a second.
      world::Play(.5);
      const auto tooltip = SceneObject::FindInScenes<UI::CaseInfoTooltip>();
      ASSERT_TRUE(tooltip);
      EXPECT_TRUE(tooltip->object->IsActive());
    }
}

TEST_F(LeagueList, DraggingStopsTheInitialScroll) {
  OpenIn(5);
  const float startY = Contents().AnchoredPosition().y;
  world::Play(.8);  // the list scrolls to the player's league from .3 s to 1.3 s
  EXPECT_GT(Contents().AnchoredPosition().y, startY + 50) << "the list doesn't scroll to the player's league";
  DragFromMiddle({0, 200}, /*frames=*/10);
  const float draggedY = Contents().AnchoredPosition().y;
  // The finger is still down, and this wait lasts until the initial scroll would have ended (.8 s
  // + .5 s = 1.3 s). If that scroll went on, it would move the contents away from the dragged
  // position.
  world::Play(.5);
  EXPECT_NEAR(Contents().AnchoredPosition().y, draggedY, 1);
  Input::TouchUp(0);
}

}  // namespace
