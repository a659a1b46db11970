#include "core/UnbiasedTime.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/ui/ConvoPopup.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/profile/UserData.h"
#include "game/profile/server/Server.h"
#include "tests/profile/server/ServerErrors.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/Spinner.h"
#include "ui/dialogue/ConversationPopup.h"

using namespace engine;

REGISTER(NotingScreen);  // used by the templates of Interface

TEST_F(ServerErrors, WithoutANetworkThePlayerCanRetry) {
  Disconnect();
  const auto earlierMessage = MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Store_NoInternet(), {});
  world::Play(.5);
  Sell();
  EXPECT_TRUE(world::Await([&] { return calls.carSell()->GetServer().LastError() == ErrorCode::CALL_ERROR_ID_NORESPONSE; }));
  world::Play(1);
  EXPECT_EQ(popups->CurrentPopup(), earlierMessage) << "only one message is shown at a time";
  earlierMessage->OnConfirmPressed();
  world::Play(1);
  const Ref<MessagePopup> popup = popups->CurrentPopup().As<MessagePopup>();
  ASSERT_TRUE(popup);
  EXPECT_THAT(Body(popup), testing::HasSubstr("connection to the internet"));
  EXPECT_EQ(answers, 0);

  Connect();
  popup->OnConfirmPressed();
  EXPECT_TRUE(WaitForAnswer());
  world::Play(1);
  EXPECT_EQ(answers, 1);
  EXPECT_EQ(error, ErrorCode::SUCCESS);
  EXPECT_FALSE(UI::Spinner::IsVisible());
}

// The server may have processed the call, and recognises a repeated call by its unchanged body.
TEST_F(ServerErrors, AFailedCallIsRepeatedWithTheSameBody) {
  const std::pair<const char*, GameServerDouble::Reply> failures[] = {
      {"of a proxy", {"<html>Bad Gateway</html>", 502}},
      {"of a busy server", GameServerDouble::Error(ErrorCode::DATABASE_UPDATING)},
  };
  for (auto& [description, failure] : failures) {
    SCOPED_TRACE(description);
    answers = 0;
    server.SetAnswer([failure = failure](const Request&) { return failure; });
    Sell();
    const Ref<MessagePopup> popup = NextPopup();
    ASSERT_TRUE(popup);
    EXPECT_EQ(answers, 0);
    server.SetAnswer(Ok);
    popup->OnConfirmPressed();
    EXPECT_TRUE(WaitForAnswer());
    EXPECT_EQ(error, ErrorCode::SUCCESS);
    const auto log = server.Log();
    EXPECT_EQ(log.back().body, log[log.size() - 2].body);
    world::Play(1);  // waits until the popup has closed
  }
}

TEST_F(ServerErrors, OneConfirmationRetriesAllPendingCalls) {
  Disconnect();
  Sell();
  calls.giftsGet()->Call(Value::List(), {this, [this](Row<DServerCall>, int) { ++answers; }});
  const Ref<MessagePopup> popup = NextPopup();
  ASSERT_TRUE(popup);
  EXPECT_TRUE(world::Await([&] { return calls.giftsGet()->GetServer().LastError() == ErrorCode::CALL_ERROR_ID_NORESPONSE; }));
  Connect();
  popup->OnConfirmPressed();
  EXPECT_TRUE(world::Await([&] { return answers == 2; }));
  world::Play(1);
  EXPECT_FALSE(popups->CurrentPopup());
}

// The message about a failed call only appears once the player has closed the previous message, which another popup may cover.
TEST_F(ServerErrors, AMessageBelowAnotherPopupMovesUpIfACallNeedsIt) {
  const auto earlierMessage = MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Store_NoInternet(), {});
  const auto talk = UI::Popups::ConversationPopup::ShowConversationPopup(Data_UI::ConvoPopup().Item(0));
  world::Play(1);
  popups->SetPopupAsCurrent(talk);
  Disconnect();
  Sell();
  EXPECT_TRUE(world::Await([&] { return popups->CurrentPopup() == earlierMessage; }, 5));
}

// A spinner that stays visible blocks the game.
TEST_F(ServerErrors, TheSpinnerIsRestoredAfterARepeatedCall) {
  for (const bool isStillWanted : {true, false}) {
    Disconnect();
    UI::Spinner::ShowInstantly();
    Sell();
    const Ref<MessagePopup> popup = NextPopup();
    ASSERT_TRUE(popup);
    if (!isStillWanted) UI::Spinner::Hide();  // stands for the end of another call
    Connect();
    popup->OnConfirmPressed();
    EXPECT_TRUE(WaitForAnswer());
    world::Play(1.5);
    EXPECT_EQ(UI::Spinner::IsVisible(), isStillWanted);
    answers = 0;
  }
}

TEST_F(ServerErrors, NothingBlocksTheRetryButton) {
  Disconnect();
  Sell();
  const Ref<MessagePopup> popup = NextPopup();
  ASSERT_TRUE(popup);
  UI::Spinner::ShowInstantly();
  UIScreenManager::LockUIInput(true);
  world::Play(2);
  Connect();
  const RectTransform& button = *popup->object->FindDescendant("ConfirmButton")->Get<RectTransform>();
  Tap(button.ToScreen()(button.Rect().Center()));
  EXPECT_TRUE(WaitForAnswer());
}

TEST_F(ServerErrors, AnExceptionInACallbackLeavesTheGameUsable) {
  UI::Spinner::ShowInstantly();
  UIScreenManager::LockUIInput(true);
  const delegateLoaded onSold(this, [this](Row<DServerCall>, int) {
    ++answers;
    throw std::runtime_error("no such car");
  });
  calls.carSell()->Call(Value::List{nullptr, "car"}, onSold);
  EXPECT_TRUE(WaitForAnswer());
  world::Play(1.5);
  EXPECT_FALSE(UI::Spinner::IsVisible());
  EXPECT_FALSE(screens->IsInputLocked());
  EXPECT_TRUE(logged.Has("no such car"));
  logged.lines.clear();  // otherwise, the exception would fail the test
}

TEST_F(ServerErrors, ALostSessionIsReopenedOnceTheServerIsReady) {
  std::atomic<bool> isReady = false;
  server.SetAnswer([&isReady](const Request& request) {
    if (request.call == "sessionInit" && !isReady) return GameServerDouble::Error(ErrorCode::DATABASE_UPDATING);
    if (request.call == "sessionInit") return GameServerDouble::Ok(request, {{"time", 1}}, "session-0002");
    return request.session == "session-0002" ? GameServerDouble::Ok(request)
                                             : GameServerDouble::Error(ErrorCode::SERVER_REQUIRES_INIT);
  });
  server.ForgetCalls();
  Sell();
  const Ref<MessagePopup> popup = NextPopup();
  ASSERT_TRUE(popup);
  isReady = true;
  popup->OnConfirmPressed();
  EXPECT_TRUE(WaitForAnswer());
  EXPECT_EQ(error, ErrorCode::SUCCESS);
  // The first request for a session fails, since the server isn't ready. After the player's confirmation, all begins again.
  EXPECT_EQ(server.TakeCalls(), "carSell sessionInit carSell sessionInit carSell");
}

TEST_F(ServerErrors, MaintenanceShowsItsDurationAndEndsWithTheFirstAnswer) {
  const struct {
    Value secondsLeft;
    const char* text;
  } cases[] = {
      {.secondsLeft = "1800", .text = "<b>30</b>"},
      {.secondsLeft = "2600", .text = "<b>45</b>"},  // rounded up to quarters of an hour
      {.secondsLeft = "60", .text = "<b>15</b>"},
      {.secondsLeft = "0", .text = "completed soon"},
      {.secondsLeft = "", .text = "completed soon"},
      {.secondsLeft = nullptr, .text = "after a few minutes"},
  };
  std::atomic<size_t> answered = 0;
  server.SetAnswer([&](const Request& call) {
    if (answered == std::size(cases)) return GameServerDouble::Ok(call);
    return GameServerDouble::Error(ErrorCode::SERVER_MAINTENANCE, /*extra=*/cases[answered++].secondsLeft);
  });
  Sell();
  for (auto& [secondsLeft, text] : cases) {
    const Ref<MessagePopup> popup = NextPopup();
    ASSERT_TRUE(popup);
    EXPECT_THAT(Body(popup), testing::HasSubstr(text));
    EXPECT_TRUE(Storage::ServerSettings().IsMaintenanceMode());
    EXPECT_EQ(answers, 0);
    popup->OnConfirmPressed();
    world::Play(.5);
  }
  EXPECT_TRUE(WaitForAnswer());
  EXPECT_EQ(answers, 1);
  EXPECT_EQ(error, ErrorCode::SUCCESS);
  EXPECT_FALSE(Storage::ServerSettings().IsMaintenanceMode());
}

TEST_F(ServerErrors, AServerThatCannotWriteShowsTheReason) {
  const std::pair<const char*, const char*> cases[] = {
      {ErrorCode::diskFull, "free some storage"}, {ErrorCode::notWritable, "needs access to your storage"}};
  std::atomic<size_t> answered = 0;
  server.SetAnswer([&](const Request& call) -> GameServerDouble::Reply {
    if (answered < std::size(cases))
      return {engine::WriteJson(Value::Map{{"error", int(ErrorCode::SERVER_BUSY)}, {"message", cases[answered++].first}})};
    return GameServerDouble::Ok(call);
  });
  Sell();
  for (auto& [message, text] : cases) {
    const Ref<MessagePopup> popup = NextPopup();
    ASSERT_TRUE(popup);
    EXPECT_THAT(Body(popup), testing::HasSubstr(text));
    popup->OnConfirmPressed();
    world::Play(.5);
  }
  EXPECT_TRUE(world::Await([&] { return answers == 1; }));
}

TEST_F(ServerErrors, AnOutdatedGameSendsNoMoreCalls) {
  server.SetAnswer([](const Request&) { return GameServerDouble::Error(ErrorCode::SERVER_APP_NEEDS_UPDATING); });
  Sell();
  EXPECT_TRUE(world::Await([&] { return calls.carSell()->CanStartCall(); }));
  server.ForgetCalls();
  Sell();
  world::Play(.5);
  EXPECT_EQ(server.TakeCalls(), "");
  EXPECT_EQ(answers, 0) << "the caller was called back, although the player has to update the game";
}

TEST_F(ServerErrors, AnAccountUsedElsewhereIsOnlyTakenBackOnRequest) {
  server.SetAnswer([](const Request& request) {
    return request.call == "sessionActive" ? GameServerDouble::Ok(request, {{"time", 1'800'000'000}, {"userID", 7}})
                                           : GameServerDouble::Error(ErrorCode::SESSION_INACTIVE);
  });
  Sell();
  const Ref<MessagePopup> popup = NextPopup();
  ASSERT_TRUE(popup);
  ASSERT_EQ(popup->PopupType(), UIPopupType::LoggedAnotherDevice);
  PressEscape();
  popup->ClosePopup();
  world::Play(1);
  ASSERT_TRUE(popup && !popup->IsClosing()) << "the message can be closed without a decision";
  server.ForgetCalls();
  popup->OnConfirmPressed();
  EXPECT_TRUE(world::Await([&] {
    return !popup && UIScreenManager::NextScreen() == UIScreenType::None && server.Log().back().call == "sessionActive";
  }));
  EXPECT_TRUE(world::Await([&] { return Storage::User().UserID() == 7; }));
  EXPECT_EQ(answers, 0) << "the caller was called back, although the game starts again";
}

TEST_F(ServerErrors, AFailureOutsideTheHomeScreenLeadsToTheStartScreen) {
  // The player has signed in. Otherwise, the game would begin with the login.
  Storage::Set("account_userID", int64_t(7));
  Storage::ServerSettings().SetSessionID("session-0001");
  UnbiasedTime::HasSyncedServerTime = true;
  server.SetAnswer([](const Request&) { return GameServerDouble::Error(ErrorCode::EVENT_NO_ROUND_SET); });
  constexpr double beforeFallback = 1.3;  // s; DServerCall::FallBackToUserStart waits for 1.47 s
  for (const UIScreenType screen : {UIScreenType::Home, UIScreenType::Rewards}) {
    Go(screen);
    answers = 0;
    Sell();
    EXPECT_TRUE(WaitForAnswer());
    world::Play(beforeFallback);
    EXPECT_EQ(UIScreenManager::CurrentScreen(), screen) << "the caller has no time to handle the error";
    world::Play(1);
    EXPECT_EQ(UIScreenManager::CurrentScreen(), screen == UIScreenType::Home ? screen : UIScreenType::UserStart);
  }
}
