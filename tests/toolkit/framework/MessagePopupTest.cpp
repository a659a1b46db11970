/*
 * Opens message popups from rows of the message sheet and checks what the player sees and what the
 * caller gets back. The fixture supplies a row with a cancel button and one without, so that the
 * tests can compare both kinds. Popups run in simulated time: a test plays some of it after
 * opening, pressing or turning the screen, and only then looks at the outcome. Since a second
 * message is refused while one is open, tests that show several close each one first.
 */
#include "game/data/sheets/ui/MessagePopup.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/framework/MessagePopup.h"

using namespace engine;
using namespace world;
using UI::Popups::MessagePopup;

namespace {

struct Messages : Interface {
  static Row<DMessageData> Question() { return Data_UI::MessagePopup().Race_QuitRace(); }
  static Row<DMessageData> Notice() { return Data_UI::MessagePopup().Store_NoInternet(); }  // has no button to cancel

  // Shows the message until the back key closes it, and returns the answer that the caller gets.
  MessagePopup::MessageResponse AnswerOfBackKey(Row<DMessageData> message) {
    // Neither test expects Other, so a callback that never runs makes the comparison fail.
    auto answer = MessagePopup::MessageResponse::Other;
    const Ref<MessagePopup> popup = MessagePopup::ShowMessagePopup(
        message, {popups.Get(), [&](Ref<UIPopupBase> closed) { answer = closed.As<MessagePopup>()->Response(); }});
    Play(.5);
    PressEscape();
    // The popup still exists while it closes. This press must not replace the answer of the back
    // key.
    popup->OnOtherPressed();  // this press comes too late
    Play(.5);
    EXPECT_FALSE(popup);
    return answer;
  }
};

}  // namespace

TEST_F(Messages, ShowTheirTitleAndOnlyTheNecessaryButtons) {
  for (const Row<DMessageData> message : {Question(), Notice()}) {
    const Ref<MessagePopup> popup = MessagePopup::ShowMessagePopup(message, nullptr);
    EXPECT_EQ(TextOf(popup->object, "Title"), message->NameSplit());
    // The right side is true for the question and false for the notice, so a superfluous button
    // fails as well as a missing one.
    EXPECT_EQ(popup->object->FindDescendant("CancelButton")->IsActive(), message == Question()) << message->id;
    // Without this, the second round would get null instead of a popup.
    CloseAllPopups();
  }
}

TEST_F(Messages, OnlyOneIsOpen) {
  ASSERT_TRUE(MessagePopup::ShowMessagePopup(Question(), nullptr));
  EXPECT_FALSE(MessagePopup::ShowMessagePopup(Notice(), nullptr));
}

TEST_F(Messages, TheBackKeyCancelsAQuestionAndConfirmsANotice) {
  EXPECT_EQ(AnswerOfBackKey(Question()), MessagePopup::MessageResponse::Cancel);
  EXPECT_EQ(AnswerOfBackKey(Notice()), MessagePopup::MessageResponse::Confirm);
}

// A message that was opened before a rotation looks like one that is opened after it.
TEST_F(Messages, FitTheirTextsAfterARotation) {
  const auto open = [] {
    const Ref<MessagePopup> popup = MessagePopup::ShowMessagePopup(Notice(), nullptr);
    // The layout is measured after the opening, since the panel may still be growing before that.
    Play(1);
    return popup;
  };
  const auto turn = [](bool isPortrait) {
    SetPortrait(isPortrait);
    Play(.2);
  };
  const auto layout = [](const Ref<MessagePopup>& popup) {
    const RectTransform& panel = RectOf(*popup->object->FindDescendant("Panel"));
    const RectTransform& text = RectOf(*popup->object->FindDescendant("Body"));
    return std::vector{Vector2(panel.Position()), panel.Size(), Vector2(text.Position()), text.Size()};
  };
  // In the first round, the expected layout comes from a popup opened in portrait. The second
  // popup opens in landscape and is then turned to portrait, where both layouts have to be equal.
  for (const bool isPortrait : {true, false}) {
    turn(isPortrait);
    const std::vector<Vector2> expected = layout(open());
    UIPopupManager::CloseAllActivePopups();
    turn(!isPortrait);
    const Ref<MessagePopup> popup = open();
    turn(isPortrait);
    EXPECT_EQ(layout(popup), expected) << (isPortrait ? "turned to portrait" : "turned to landscape");
    UIPopupManager::CloseAllActivePopups();
  }
}
