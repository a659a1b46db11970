// Arrow keys in lists that scroll. Lists show 320 units of their content, so that about three of their rows are in view. The first
// arrow key in a test only shows the frame.
#include "tests/toolkit/framework/Keys.h"

using namespace engine;
using namespace world;

// ---- a list of nine rows, R1 to R9, and a button below it

namespace {

struct LongList : Keys {
  Ref<SceneObject> choice;
  LongList() {
    std::string rows;
    for (int i = 1; i <= 9; ++i) rows += ListRow("R" + std::to_string(i), -100 * (i - 1));
    choice = Show(List(900, rows) + QuietButton("Below", 0, -400));
  }
  void MoveToFirstRow() {
    Press(Key::Up, 4);  // the frame begins at one of the rows in view
    ASSERT_EQ(PressedBy({Key::Return}), "R1");
  }
};

}  // namespace

TEST_F(LongList, ScrollsWithTheFrame) {
  MoveToFirstRow();
  Press(Key::Down, 5);
  EXPECT_EQ(PressedBy({Key::Return}), "R6");
  Press(Key::Down, 4);
  EXPECT_EQ(PressedBy({Key::Return}), "Below");
}

TEST_F(LongList, FollowsTheFrameEvenIfItIsScrollingElsewhere) {
  MoveToFirstRow();
  Tween::AnchorMoveY(&RectOf(*choice->FindDescendant("All")), /*to=*/0, /*duration=*/9);
  Press(Key::Down, 5);
  EXPECT_EQ(PressedBy({Key::Return}), "R6");
}

TEST_F(LongList, AHeldArrowKeyMovesTheFrameToItsEnd) {
  Press(Key::Down, 12);  // more often than there are rows
  ASSERT_EQ(PressedBy({Key::Return}), "Below");
  Input::KeyDown(Key::Up);
  Play(3);
  Input::KeyUp(Key::Up);
  Play(.5);
  EXPECT_EQ(PressedBy({Key::Return}), "R1") << "the frame stops while the key is held";
}

// ---- rows out of view, while a button below the list is near

namespace {

// The button is 50 units further left than the list, so that Left leads there from any row.
struct DistantRows : Keys {
  DistantRows() {
    Show(List(1400, ListRow("A", 0) + ListRow("B", -600)) + QuietButton("Below", -50, -250));
    Press(Key::Up, 3);  // the frame is at A, wherever it began
  }
};

}  // namespace

TEST_F(DistantRows, AreReachedBeforeTheFrameLeavesTheList) { EXPECT_EQ(PressedBy({Key::Return, Key::Down, Key::Return}), "A B"); }

TEST_F(DistantRows, TheFrameCanLeaveTheListSideways) {
  Press({Key::Down});
  EXPECT_EQ(PressedBy({Key::Left, Key::Return, Key::Up, Key::Return}), "Below B");
}

TEST_F(DistantRows, TheFrameLeavesTheListAtItsEnd) {
  Press(Key::Down, 10);  // to B, and on through the empty rest of the list
  EXPECT_EQ(PressedBy({Key::Return}), "Below");
}

// Some lists create rows only when they come into view, such as the cars below a heading in the garage.
TEST_F(Keys, ArrowsReachRowsThatAListCreatesWhileScrolling) {
  const Ref<SceneObject> list = Show(List(900, ListRow("A", -200) + ListRow("B", -400)));
  const RectTransform& content = RectOf(*list->FindDescendant("All"));
  const Ref<SceneObject> row = list->FindDescendant("B");
  const Subscription subscription = Canvas::laidOut.Add([&] {
    const bool isNearlyInView = content.AnchoredPosition().y > 40;  // units by which the list has scrolled down
    row->SetActive(isNearlyInView);
  });
  Press(Key::Up, 2);
  EXPECT_EQ(PressedBy({Key::Return, Key::Down, Key::Return}), "A B");
}

// The empty space of 810 units above the link stands for a long text.
TEST_F(Keys, ArrowsReachALinkBelowALongText) {
  Show(List(900, ListRow("Link", -810)) + QuietButton("Below", 0, -250));
  Press(Key::Down, 2);  // the frame is at the button below the list
  Press(Key::Up, 1);    // the frame surrounds the text
  Press(Key::Down, 6);  // the text scrolls, until the frame reaches the link
  EXPECT_EQ(PressedBy({Key::Return, Key::Down, Key::Return}), "Link Below");
}

// ---- what a press changes

// For example, a click on a heading in the garage hides the cars below it, so the list scrolls.
TEST_F(Keys, APressCanScrollTheListElsewhere) {
  const Ref<SceneObject> choice = Show(List(900, ListRow("First", 0) + ListRow("Fold", -100)));
  RectTransform& content = RectOf(*choice->FindDescendant("All"));
  constexpr float target = 80;  // units
  subscriptions.push_back(
      choice->FindDescendant("Fold")->Get<Button>()->onClick.Add([&] { Tween::AnchorMoveY(&content, target, .2f); }));
  Press(Key::Up, 2);
  EXPECT_EQ(PressedBy({Key::Down, Key::Return}), "Fold");
  EXPECT_NEAR(content.AnchoredPosition().y, target, 1);
}

namespace {

// A press on a row of the list opens a page, as a press on a car does in the garage. The player has pressed the row C.
struct ListWithPage : Keys {
  Ref<SceneObject> choice;
  ListWithPage() {
    const std::string rows = ListRow("A", 0) + ListRow("B", -100) + ListRow("C", -200);
    const std::string pageButtons = QuietButton("D", 0, 110) + QuietButton("E", 0, -110);
    const std::string page = Element("Page", R"("rect": "fill", "active": false, "Image": {}, "children": { )" + pageButtons + "}");
    choice = Show(List(320, rows) + QuietButton("Below", 0, -300) + page);
    Press(Key::Down, 3);
    EXPECT_EQ(PressedBy({Key::Return}), "C");
  }
  void ShowPage(bool isShown) {
    choice->Child("Page")->SetActive(isShown);
    Play(1.5);  // until another control has the frame
  }
};

}  // namespace

TEST_F(ListWithPage, TheFrameReturnsToTheOpenedRow) {
  ShowPage(true);
  EXPECT_EQ(PressedBy({Key::Up, Key::Up, Key::Return}), "D");
  ShowPage(false);
  EXPECT_EQ(PressedBy({Key::Return}), "C");
}

TEST_F(ListWithPage, TheFrameDoesNotReturnToAListThatThePlayerHasLeft) {
  EXPECT_EQ(PressedBy({Key::Down, Key::Return}), "Below");
  ShowPage(true);
  ShowPage(false);
  EXPECT_EQ(PressedBy({Key::Return}), "Below");
}
