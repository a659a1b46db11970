// Which button the Return key presses. Yellow buttons are the main buttons of a screen.
#include <optional>
#include "game/data/sheets/ui/MessagePopup.h"
#include "tests/toolkit/framework/Keys.h"
#include "toolkit/framework/MessagePopup.h"

using namespace engine;
using namespace world;

TEST_F(Keys, ReturnPressesTheOnlyYellowButton) {
  Show(YellowButton("Yellow", 0, 200) + QuietButton("Quiet", 0, 0));
  EXPECT_EQ(PressedBy({Key::Return}), "Yellow");
}

TEST_F(Keys, ReturnIgnoresAHiddenYellowButton) {
  const Ref<SceneObject> choice = Show(YellowButton("First", 0, 200) + YellowButton("Second", 0, -200));
  // Only one visible yellow button remains, so the choice is clear again. Were hidden buttons
  // counted, Return would press nothing, as with two visible ones.
  choice->FindDescendant("Second")->SetActive(false);
  EXPECT_EQ(PressedBy({Key::Return}), "First");
}

TEST_F(Keys, ReturnIgnoresADisabledYellowButton) {
  const Ref<SceneObject> choice = Show(YellowButton("First", 0, 200) + YellowButton("Second", 0, -200));
  // The button stays visible here; being disabled is enough to leave "First" as the only
  // candidate.
  choice->FindDescendant("Second")->Get<Button>()->SetInteractable(false);
  EXPECT_EQ(PressedBy({Key::Return}), "First");
}

TEST_F(Keys, ReturnDoesNotChooseBetweenTwoYellowButtons) {
  Show(YellowButton("First", 0, 200) + YellowButton("Second", 0, -200) + QuietButton("Quiet", 0, 0));
  // With two candidates, Return presses neither of them, nor does it fall back to the quiet
  // button.
  EXPECT_EQ(PressedBy({Key::Return}), "");
  // The first arrow key only shows the frame, here on the quiet button, and Return then presses
  // the framed control.
  EXPECT_EQ(PressedBy({Key::Down, Key::Return}), "Quiet");
}

TEST_F(Keys, ReturnNeverSpendsMoneyUnlessTheArrowsChoseTheButton) {
  Show(YellowButton("Pay", 0, 0, R"("KovraButton": { "returnKey": "OnlyChosen" })") + QuietButton("Close", 0, 300));
  // PressedBy plays .5 s after each key, and even three such presses in a row press nothing.
  EXPECT_EQ(PressedBy({Key::Return, Key::Return, Key::Return}), "");
  Play(1);
  EXPECT_EQ(PressedBy({Key::Return}), "Close");
  // "Close" lies 300 units above "Pay", so one Down moves the frame onto "Pay". Now the arrows
  // have chosen it, and Return may press it.
  EXPECT_EQ(PressedBy({Key::Down, Key::Return}), "Pay");
}

TEST_F(Keys, PressingOnlyReturnDoesNotQuit) {
  using UI::Popups::MessagePopup;
  // Stays empty until the popup calls back, so a message that never closes fails the comparison at
  // the end.
  std::optional<MessagePopup::MessageResponse> answer;
  MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Droid_QuitApp(),
      To(this, [&](Ref<UIPopupBase> popup) { answer = popup.As<MessagePopup>()->Response(); }));
  Play(1);
  Press({Key::Return, Key::Return});  // no button is framed yet
  Play(1);
  Press({Key::Return});  // now the frame is on "No"
  EXPECT_EQ(answer, MessagePopup::MessageResponse::Cancel);
}

TEST_F(Keys, ReturnContinuesAgainAfterAnArrowLeadsNowhere) {
  // This button fills the screen and isn't yellow; its returnKey property lets Return press it
  // without a frame.
  const std::string continuesAnywhere = R"("rect": "fill", "Image": {}, "KovraButton": { "returnKey": "GoesOn" })";
  // The small button is added last, so it lies above the one that fills the screen.
  Show(Element("Anywhere", continuesAnywhere) + QuietButton("Small", 0, 0));
  EXPECT_EQ(PressedBy({Key::Return}), "Anywhere");
  EXPECT_EQ(PressedBy({Key::Down, Key::Return}), "Small");
  EXPECT_EQ(PressedBy({Key::Down, Key::Return}), "Anywhere");  // Down finds no control, and removes the frame
}

TEST_F(Keys, MovingTheMouseDoesNotCancelReturn) {
  Show(YellowButton("A", 0, 0));
  // PressedBy releases each key at once, so this test sends the events itself to move the mouse
  // while the key is held.
  Input::KeyDown(Key::Return);
  Frames(3);
  Input::MouseMove({5, 5});
  Frames(3);
  Input::KeyUp(Key::Return);
  Frames(3);
  EXPECT_EQ(pressed, "A");
}

TEST_F(Keys, QuickPressesIgnoreWhatTheFirstPressUncovers) {
  const std::string coverWithButton = R"("rect": "fill", "Image": {}, "children": { )" + QuietButton("Close", 0, -300) + "}";
  const Ref<SceneObject> choice = Show(YellowButton("Race", 0, 300) + Element("Cover", coverWithButton));
  // Show already records the clicks on this button. The second handler also hides the cover, which
  // uncovers "Race" below it.
  subscriptions.push_back(
      choice->FindDescendant("Close")->Get<Button>()->onClick.Add([&] { choice->Child("Cover")->SetActive(false); }));
  ShowFrame();
  Play(1);
  // The presses are .2 s apart. The first one removes the cover, and the other two must not reach
  // "Race", which the player hasn't had time to see.
  for (int i = 0; i < 3; ++i) PressKey(Key::Return, .2);
  EXPECT_EQ(pressed, "Close");

  Play(.6);  // after a pause, the uncovered button can be pressed
  // Otherwise the old name would remain in front, and the result would be "Close Race".
  pressed.clear();
  EXPECT_EQ(PressedBy({Key::Return}), "Race");
}
