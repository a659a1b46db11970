// The message for errors that no other code handles.
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/profile/server/UnhandledError.h"
#include "tests/profile/server/ServerErrors.h"

using namespace engine;

TEST_F(ServerErrors, ARepeatedCallIsNoErrorForThePlayer) {
  ShowUnhandledError(nullptr, ErrorCode::CALL_ERROR_ID_CALL_IN_PROGRESS);
  EXPECT_FALSE(popups->CurrentPopup());
}

TEST_F(ServerErrors, TheMessageContainsTheErrorsNumber) {
  ShowUnhandledError("lost", someError);
  EXPECT_THAT(Body(NextPopup()), testing::HasSubstr("<b>" + std::to_string(someError) + "</b>"));
}

TEST_F(ServerErrors, AButtonOfTheMessageWritesAReportToTheLog) {
  ShowUnhandledError("lost", someError);
  NextPopup()->OnOtherPressed();
  world::Play(.5);  // waits until the message has closed
  EXPECT_TRUE(logged.Has("Error message: lost"));
  EXPECT_TRUE(logged.Has("DEVICE INFO"));
}

TEST_F(ServerErrors, TheLoginPageOfAHotelsNetworkIsAnError) {
  server.SetAnswer([](const Request&) { return GameServerDouble::Reply{"<html>Sign in</html>"}; });
  Sell();
  const Ref<MessagePopup> popup = NextPopup();
  ASSERT_TRUE(popup);
  EXPECT_THAT(Body(popup), testing::HasSubstr("<b>")) << "the message doesn't contain the error's number";
}

// Two parts of the game report an error at the same time, but only one message can be open. Both are called back when it closes.
struct TwoErrors : ServerErrors {
  std::string callbacks;  // the callbacks that have run

  void ReportErrors() {
    for (const char* name : {"first ", "second "})
      ShowUnhandledError("lost", someError, {.callback = {popups.Get(), [this, name] { callbacks += name; }}});
    world::Play(.5);  // waits until the message has opened
    EXPECT_EQ(callbacks, "") << "called back before the message was closed";
  }
};

TEST_F(TwoErrors, CallBackWhenTheirMessageIsClosed) {
  ReportErrors();
  NextPopup()->OnConfirmPressed();
  world::Play(1);  // waits until the message has closed
  EXPECT_EQ(callbacks, "first second ");
}

TEST_F(TwoErrors, CallBackWhenAnEarlierMessageIsClosed) {
  const auto earlierMessage = MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Droid_QuitApp(), {});
  ReportErrors();
  earlierMessage->OnCancelPressed();
  world::Play(1);  // waits until the message has closed
  EXPECT_EQ(callbacks, "first second ");
}
