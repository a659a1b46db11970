#include "tests/toolkit/framework/Keys.h"

using namespace engine;
using namespace world;

// Lists show 320 units of their content, so that about three of their rows are in view. The first arrow key in a test only shows
// the frame.

// A list of nine rows, R1 to R9.
static std::string LongList() {
  std::string rows;
  for (int i = 1; i <= 9; ++i) rows += Keys::ListRow("R" + std::to_string(i), -100 * (i - 1));
  return Keys::List(900, rows);
}

TEST_F(Keys, ListsScrollWithTheFrame) {
  const Ref<SceneObject> choice = Show(LongList() + QuietButton("Below", 0, -400));
  Press(Key::Up, 4);  // moves the frame to the top, wherever it begins
  EXPECT_EQ(PressedBy({Key::Return}), "R1");
  // The list is still scrolling to an earlier position. It must follow the frame nevertheless.
  Tween::AnchorMoveY(&RectOf(*choice->FindDescendant("All")), 0, 9);
  Press(Key::Down, 5);
  EXPECT_EQ(PressedBy({Key::Return}), "R6");
  Press(Key::Down, 4);
  EXPECT_EQ(PressedBy({Key::Return}), "Below");
}

TEST_F(Keys, AHeldArrowKeyMovesTheFrameThroughTheList) {
  Show(LongList() + QuietButton("Below", 0, -400));
  Press(Key::Down, 12);
  ASSERT_EQ(PressedBy({Key::Return}), "Below");
  Input::KeyDown(Key::Up);
  Play(3);
  Input::KeyUp(Key::Up);
  Play(.5);
  EXPECT_EQ(PressedBy({Key::Return}), "R1") << "the frame stops while the key is held";
}

TEST_F(Keys, TheFrameLeavesAListOnlyAtItsEnd) {
  Show(List(1400, ListRow("A", 0) + ListRow("B", -600)) + QuietButton("Below", -50, -250));
  Press(Key::Up, 3);
  // The button below the list is nearer than row B. It is 50 units further left than the list, so that Left leads there from any
  // row.
  EXPECT_EQ(PressedBy({Key::Return, Key::Down, Key::Return}), "A B") << "the frame leaves the list too early";
  EXPECT_EQ(PressedBy({Key::Left, Key::Return, Key::Up, Key::Return}), "Below B") << "the frame can't leave the list sideways";
  Press(Key::Down, 9);
  EXPECT_EQ(PressedBy({Key::Return}), "Below") << "the frame can't leave the list at its end";
}

// Some lists create rows only when they come into view, such as the cars below a heading in the garage.
TEST_F(Keys, ArrowsReachRowsThatAListCreatesWhileScrolling) {
  const Ref<SceneObject> list = Show(List(900, ListRow("A", -200) + ListRow("B", -400)));
  const Ref<SceneObject> content = list->FindDescendant("All"), row = list->FindDescendant("B");
  const auto createRow = [&] { row->SetActive(RectOf(*content).AnchoredPosition().y > 40); };  // B exists once the list has moved
  const Subscription subscription = Canvas::laidOut.Add(createRow);
  Press(Key::Up, 2);
  EXPECT_EQ(PressedBy({Key::Return, Key::Down, Key::Return}), "A B");
}

// The empty space of 810 units above the link stands for a long text.
TEST_F(Keys, ArrowsReachALinkBelowALongText) {
  Show(List(900, ListRow("Link", -810)) + QuietButton("Below", 0, -250));
  Press({Key::Down, Key::Down});  // the frame is at the button below the list
  Press(Key::Up, 1);              // the frame surrounds the text
  Press(Key::Down, 6);            // the text scrolls, until the frame reaches the link
  EXPECT_EQ(PressedBy({Key::Return, Key::Down, Key::Return}), "Link Below");
}

// For example, a click on a heading in the garage hides the cars below it, so the list scrolls.
TEST_F(Keys, APressCanScrollTheListElsewhere) {
  const Ref<SceneObject> choice = Show(List(900, ListRow("First", 0) + ListRow("Fold", -100)));
  RectTransform& list = RectOf(*choice->FindDescendant("All"));
  subscriptions.push_back(
      choice->FindDescendant("Fold")->Get<Button>()->onClick.Add([&list] { Tween::AnchorMoveY(&list, 80, .2f); }));
  Press(Key::Up, 2);
  EXPECT_EQ(PressedBy({Key::Down, Key::Return}), "Fold");
  EXPECT_NEAR(list.AnchoredPosition().y, 80, 1);
}

TEST_F(Keys, TheFrameReturnsToTheListItemLastOpened) {
  const std::string rows = ListRow("A", 0) + ListRow("B", -100) + ListRow("C", -200);
  const std::string pageButtons = QuietButton("D", 0, 110) + QuietButton("E", 0, -110);
  const std::string page = Element("Page", R"("rect": "fill", "active": false, "Image": {}, "children": { )" + pageButtons + "}");
  const Ref<SceneObject> choice = Show(List(320, rows) + QuietButton("Below", 0, -300) + page);
  Press(Key::Down, 3);
  EXPECT_EQ(PressedBy({Key::Return}), "C");
  const auto showPage = [&](bool isShown) {
    choice->Child("Page")->SetActive(isShown);
    Play(1.5);
  };
  showPage(true);
  EXPECT_EQ(PressedBy({Key::Up, Key::Up, Key::Return}), "D");
  showPage(false);
  EXPECT_EQ(PressedBy({Key::Return}), "C");
  EXPECT_EQ(PressedBy({Key::Down, Key::Return}), "Below");
  showPage(true);
  showPage(false);
  EXPECT_EQ(PressedBy({Key::Return}), "Below") << "the frame returns to the list that the player had left";
}
