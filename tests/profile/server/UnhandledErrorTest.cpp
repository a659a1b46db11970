// The message for errors that no other code handles.
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/profile/server/UnhandledError.h"
#include "tests/profile/server/ServerErrors.h"

using namespace engine;

TEST_F(ServerErrors, UnexpectedErrorsAreShown) {
  int callbacks = 0;
  const Callback<> callback(popups.Get(), [&] { ++callbacks; });
  ShowUnhandledError(nullptr, ErrorCode::CALL_ERROR_ID_CALL_IN_PROGRESS, {.callback = callback});
  EXPECT_FALSE(popups->CurrentPopup());
  ShowUnhandledError("lost", someError, {.callback = callback});
  const Ref<MessagePopup> popup = popups->CurrentPopup().As<MessagePopup>();
  ASSERT_TRUE(popup);
  EXPECT_THAT(Body(popup), testing::HasSubstr("<b>" + std::to_string(someError) + "</b>"));
  world::Play(.5);
  popup->OnOtherPressed();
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

TEST_F(ServerErrors, CallbacksRunEvenIfAnotherMessageWasOpen) {
  std::string called;
  const auto caller = [&](const char* name) { return Callback<>(popups.Get(), [&called, name] { called += name; }); };
  const auto question = MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Droid_QuitApp(), {});
  for (const char* name : {"search ", "results "}) ShowUnhandledError("lost", someError, {.callback = caller(name)});
  world::Play(.5);
  EXPECT_EQ(called, "");
  question->OnCancelPressed();
  world::Play(1);
  EXPECT_EQ(called, "search results ");

  called = "";
  for (const char* name : {"age ", "event "}) ShowUnhandledError("lost", someError, {.callback = caller(name)});
  ShowUnhandledError("lost too", someError + 1);
  world::Play(.5);
  popups->CurrentPopup().As<MessagePopup>()->OnConfirmPressed();
  world::Play(1);
  EXPECT_EQ(called, "age event ");
}
