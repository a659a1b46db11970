// The message for errors that no other code handles.
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/profile/server/UnhandledError.h"
#include "tests/profile/server/ServerErrors.h"

using namespace engine;

TEST_F(ServerErrors, ACallThatIsStillRunningIsNoError) {
  ShowUnhandledError(nullptr, ErrorCode::CALL_ERROR_ID_CALL_IN_PROGRESS);
  EXPECT_FALSE(popups->CurrentPopup());
}

TEST_F(ServerErrors, UnexpectedErrorsAreShown) {
  int callbacks = 0;
  const Callback<> callback(popups.Get(), [&] { ++callbacks; });
  ShowUnhandledError("lost", someError, {.callback = callback});
  const Ref<MessagePopup> popup = popups->CurrentPopup().As<MessagePopup>();
  ASSERT_TRUE(popup);
  EXPECT_THAT(Body(popup), testing::HasSubstr("<b>" + std::to_string(someError) + "</b>"));
  world::Play(.5);
  popup->OnOtherPressed();  // the button that writes a report to the log, which only some messages show
  world::Play(.5);
  EXPECT_EQ(callbacks, 1);
  EXPECT_TRUE(logged.Has("Error message: lost"));
  EXPECT_TRUE(logged.Has("DEVICE INFO"));
}

TEST_F(ServerErrors, TheLoginPageOfAHotelsNetworkIsAnError) {
  server.SetAnswer([](const Request&) { return GameServerDouble::Reply{"<html>Sign in</html>"}; });
  Sell();
  const Ref<MessagePopup> popup = NextPopup();
  ASSERT_TRUE(popup);
  EXPECT_THAT(Body(popup), testing::HasSubstr("<b>")) << "the message has no error number";
}

// Two callers report an error at once, but only one message can be open.
struct TwoErrors : ServerErrors {
  std::string called;  // the callers that were called back

  void ReportErrors() {
    for (const char* caller : {"first ", "second "})
      ShowUnhandledError("lost", someError, {.callback = {popups.Get(), [this, caller] { called += caller; }}});
    world::Play(.5);
    EXPECT_EQ(called, "") << "the message is still open";
  }
};

TEST_F(TwoErrors, CallBackWhenTheirMessageIsClosed) {
  ReportErrors();
  popups->CurrentPopup().As<MessagePopup>()->OnConfirmPressed();
  world::Play(1);
  EXPECT_EQ(called, "first second ");
}

TEST_F(TwoErrors, CallBackWhenAnEarlierMessageIsClosed) {
  const auto question = MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Droid_QuitApp(), {});
  ReportErrors();
  question->OnCancelPressed();
  world::Play(1);
  EXPECT_EQ(called, "first second ");
}
