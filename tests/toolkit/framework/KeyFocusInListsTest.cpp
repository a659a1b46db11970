#include "tests/toolkit/framework/Keys.h"

using namespace engine;
using namespace world;

TEST_F(Keys, ListsScrollWithTheFrame) {
  std::string rows;
  for (int i = 1; i <= 9; ++i) rows += ListRow("R" + std::to_string(i), -100 * (i - 1));
  const Ref<SceneObject> choice = Show(List(900, rows) + QuietButton("Below", 0, -400));
  Press({Key::Up, Key::Up, Key::Up, Key::Up});  // to the top, wherever the frame begins
  EXPECT_EQ(PressedBy({Key::Return}), "R1");
  Tween::AnchorMoveY(&RectOf(*choice->FindDescendant("All")), 0, 9);  // the list is still gliding to an earlier target
  EXPECT_EQ(PressedBy({Key::Down, Key::Down, Key::Down, Key::Down, Key::Down, Key::Return}), "R6");
  EXPECT_EQ(PressedBy({Key::Down, Key::Down, Key::Down, Key::Down, Key::Return}), "Below");
  Input::KeyDown(Key::Up);  // and is held
  Play(3);
  Input::KeyUp(Key::Up);
  Play(.5);
  EXPECT_EQ(PressedBy({Key::Return}), "R1");
}

TEST_F(Keys, TheFrameLeavesAListOnlyAtItsEnd) {
  Show(List(1400, ListRow("A", 0) + ListRow("B", -600)) + QuietButton("Below", -50, -250));
  Press({Key::Up, Key::Up, Key::Up});
  EXPECT_EQ(PressedBy({Key::Return, Key::Down, Key::Return}), "AB") << "although the button below the list is nearer";
  EXPECT_EQ(PressedBy({Key::Left, Key::Return, Key::Up, Key::Return}), "BelowB") << "sideways, the frame leaves a list at once";
  for (int i = 0; i < 9; ++i) Press({Key::Down});
  EXPECT_EQ(PressedBy({Key::Return}), "Below") << "at the end of the list";
}

// As in the garage, where the next cars lie behind a heading.
TEST_F(Keys, ArrowsReachRowsThatAListCreatesWhileScrolling) {
  const Ref<SceneObject> list = Show(List(900, ListRow("A", -200) + ListRow("B", -400)));
  const Ref<SceneObject> content = list->FindDescendant("All"), row = list->FindDescendant("B");
  const Subscription rows = Canvas::LaidOut.Add([&] { row->SetActive(RectOf(*content).AnchoredPosition().y > 40); });
  Press({Key::Up, Key::Up});
  EXPECT_EQ(PressedBy({Key::Return, Key::Down, Key::Return}), "AB");
}

TEST_F(Keys, ArrowsReachALinkBelowALongText) {
  Show(List(900, R"("Link": { "use": "widgets/button-quiet", "rect": ["bottom", 0, 0, 400, 90] }, )") +
      QuietButton("Below", 0, -250));
  Press({Key::Down, Key::Down, Key::Up});
  for (int i = 0; i < 6; ++i) Press({Key::Down});
  EXPECT_EQ(PressedBy({Key::Return, Key::Down, Key::Return}), "LinkBelow");
}

TEST_F(Keys, APressCanScrollTheListElsewhere) {
  const Ref<SceneObject> choice = Show(List(900, ListRow("First", 0) + ListRow("Fold", -100)));
  RectTransform& list = RectOf(*choice->FindDescendant("All"));
  subscriptions.push_back(
      choice->FindDescendant("Fold")->Get<Button>()->onClick.Add([&list] { Tween::AnchorMoveY(&list, 80, .2f); }));
  Press({Key::Up, Key::Up});
  EXPECT_EQ(PressedBy({Key::Down, Key::Return}), "Fold");
  EXPECT_NEAR(list.AnchoredPosition().y, 80, 1);
}

TEST_F(Keys, TheFrameReturnsToTheListItemLastOpened) {
  const Ref<SceneObject> choice = Show(List(320, ListRow("A", 0) + ListRow("B", -100) + ListRow("C", -200)) +
      QuietButton("Below", 0, -300) + R"("Page": { "rect": "fill", "active": false, "Image": {}, "children": {
        "D": { "use": "widgets/button-quiet", "rect": ["center", 0, 110, 400, 90] },
        "E": { "use": "widgets/button-quiet", "rect": ["center", 0, -110, 400, 90] } } }, )");
  EXPECT_EQ(PressedBy({Key::Down, Key::Down, Key::Down, Key::Return}), "C");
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
  EXPECT_EQ(PressedBy({Key::Return}), "Below") << "the player had left the list before";
}
