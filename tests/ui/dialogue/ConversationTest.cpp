// The course of a conversation: its lines, its buttons, its end.
#include "game/race/session/GameEvents.h"
#include "tests/ui/dialogue/Conversation.h"
#include "ui/dialogue/ConversationPopupDarkModule.h"
#include "ui/dialogue/ConversationPopupTutorialModule.h"

using namespace engine;
using namespace world;
using namespace UI::Popups;

// ---- lines

TEST_F(Conversation, LinesFollowOneAnotherInOnePanel) {
  const auto popup = ConversationPopup::ShowConversationPopup(Rows().Tutorial_UpgradeInfo_1());
  const auto panel = popup->currentPanel;
  AwaitPanel();
  TapAnywhere();
  // The reference turns false when the popup is destroyed. ASSERT ends the test here, because the
  // next lines use the popup.
  ASSERT_TRUE(popup);
  EXPECT_EQ(BodyOf(popup), Rows().Tutorial_UpgradeInfo_2()->Body());
  EXPECT_EQ(popup->currentPanel, panel);
  EXPECT_TRUE(popup->OpenedFromPreviousConversation);
}

TEST_F(Conversation, ClosesAfterTheLastLine) {
  const auto popup = ConversationPopup::ShowConversationPopup(Rows().Tutorial_UpgradeInfo_1(), CountClosing());
  AwaitPanel();
  TapAnywhere();
  EXPECT_EQ(closedCount, 0);
  // The second line needs its own wait, or the tap would come before its panel takes touches.
  AwaitPanel();
  TapAnywhere();
  EXPECT_FALSE(popup);
  EXPECT_EQ(closedCount, 1);
}

TEST_F(Conversation, ClosingBeforeTheLastLineShowsTheRemainingOnes) {
  const auto popup = ConversationPopup::ShowConversationPopup(Rows().Tutorial_UpgradeInfo_1(), CountClosing());
  AwaitPanel();
  // Asks to close while a line remains, which must advance the conversation instead of ending it.
  popup->ClosePopup();
  AwaitPanel();
  ASSERT_TRUE(popup);
  EXPECT_EQ(BodyOf(popup), Rows().Tutorial_UpgradeInfo_2()->Body());
  // The new line appears in a popup that was about to close, so its text must not be left faded.
  EXPECT_EQ(popup->object->FindDescendant("Body")->Get<TextLabel>()->Alpha(), 1);
  TapAnywhere();
  EXPECT_FALSE(popup);
  // One call in total: the early ClosePopup must not have counted as a closing.
  EXPECT_EQ(closedCount, 1);
}

TEST_F(Conversation, NoSecondOneOpens) {
  EXPECT_TRUE(ConversationPopup::ShowConversationPopup(Rows().Tutorial_UpgradeInfo_1()));
  // The refused call returns an empty reference and must not run its callback, as its popup never
  // existed.
  EXPECT_FALSE(ConversationPopup::ShowConversationPopup(Rows().Tutorial_EventInfo(), CountClosing()));
  EXPECT_EQ(closedCount, 0);
}

TEST_F(Conversation, CanBeOpenedByItsType) {  // for code that doesn't know the popup's class
  const ConversationLine line(Rows().Tutorial_EventInfo());
  const auto popup = UIPopupManager::Open(UIPopupType::Conversation, line, CountClosing()).As<ConversationPopup>();
  ASSERT_TRUE(popup);
  EXPECT_EQ(BodyOf(popup), line.Body());
  // This refused call also passes a counting callback. The final count of 1 thus shows that just
  // the opened popup reported its closing; a count of 2 would mean that the refused one did too.
  EXPECT_FALSE(UIPopupManager::Open(UIPopupType::Conversation, line, CountClosing())) << "two conversations are open at once";
  UIPopupManager::CloseAllActivePopups();
  EXPECT_EQ(closedCount, 1);
}

// ---- buttons

TEST_F(Conversation, TheButtonDependsOnItsRule) {
  using enum ConversationButtonRule;
  const Row<DConvoData> withoutButton = Rows().Tutorial_EventInfo(), withButton = Rows().Tutorial_Dossier_Intro();
  struct Case {
    Row<DConvoData> line;
    ConversationButtonRule rule;
    std::string button;  // "": none
  };
  // Default follows the line: its own caption or no button. Never hides even a button that the
  // line defines, and Always falls back to "Continue" where the line has no caption.
  const Case cases[] = {
      {withButton, Default, "READ FILE"},
      {withButton, Never, ""},
      {withoutButton, Default, ""},
      {withoutButton, Always, "Continue"},
      {withoutButton, OnlyIfMultiConvo, ""},
  };
  for (const auto& [line, rule, button] : cases) {
    const auto popup = ConversationPopup::ShowConversationPopup(line);
    // Set before the wait, so that the rule is in force by the time the panel has finished
    // appearing.
    popup->ButtonRule = rule;  // can be set after creation
    AwaitPanel();
    const auto shown = popup->GetModuleAs<ConversationPopupDarkModule>()->Button();
    EXPECT_EQ(shown->object->IsActive(), !button.empty());
    // The caption is checked for a hidden button too: it must be empty and not keep an old text.
    EXPECT_EQ(TextOf(shown->object, "Caption"), button);
    // An open popup would make the next pass get an empty reference.
    UIPopupManager::CloseAllActivePopups();
  }
}

TEST_F(Conversation, TheButtonOfALessonWorksAfterItsDelay) {
  const auto popup = ConversationPopup::ShowConversationPopup(Rows().Tutorial_Tacho_Wrenna());
  const auto panel = popup->GetModuleAs<ConversationPopupTutorialModule>();
  ASSERT_TRUE(panel);
  int pressCount = 0;
  // Changes the lesson after it has opened. The setter returns the panel, which allows the chained
  // call.
  panel->SetButtonCallback({popup.Get(), [&] { ++pressCount; }})->SetButtonDelay(.75f);
  // The first press comes at .5 s, before the delay of .75 s, and is ignored. The second comes at
  // 1 s and counts.
  Play(.5);
  panel->OnButtonPressed();
  EXPECT_EQ(pressCount, 0);
  Play(.5);
  panel->OnButtonPressed();
  EXPECT_EQ(pressCount, 1);
}

// ---- the screen behind

TEST_F(Conversation, HidesWhilePaused) {
  const auto popup = ConversationPopup::ShowConversationPopup(Rows().Tutorial_EventInfo());
  AwaitPanel();
  GameEvents::BroadcastStateChanged({.oldState = ENGINESTATE::running, .newState = ENGINESTATE::paused});
  // The popup is scaled to zero instead of being closed, so the same conversation is there again
  // after the pause.
  EXPECT_EQ(popup->RectTransform()->LocalScale().x, 0);
  GameEvents::BroadcastStateChanged({.oldState = ENGINESTATE::paused, .newState = ENGINESTATE::running});
  EXPECT_EQ(popup->RectTransform()->LocalScale().x, 1);
}

TEST_F(Conversation, TheScreenStaysDarkUntilTheNextOne) {
  const auto first = ConversationPopup::ShowConversationPopup(Rows().Tutorial_Dossier_Intro());
  AwaitPanel();
  first->ClosePopup();
  // Takes the lowest value of all frames, so a single bright frame in the gap between the two
  // conversations fails the test.
  EXPECT_GT(LowestBackgroundOpacityWithin(.25), .4f);
  const auto second = ConversationPopup::ShowConversationPopup(Rows().Tutorial_Dossier_End());
  EXPECT_GT(LowestBackgroundOpacityWithin(1), .4f);
  second->ClosePopup();
  // With no conversation following, the background must be gone completely within a second.
  Play(1);
  EXPECT_EQ(BackgroundOpacity(), 0);
}
