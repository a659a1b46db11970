/*
 * Checks what the player sees and can do when a server call fails, from the message popup to the
 * repeated call. Most tests make the server unreachable or let it answer with an error, start a
 * sale, and wait for the popup. They then repair the connection or the answer before they confirm,
 * since the confirmation sends the call again. The counter of answers shows whether the caller was
 * called back too early or twice. Popups and the spinner need time to open and fade, so the tests
 * play some time before they look at the next state.
 */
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

REGISTER(RecordingScreen);  // used by the templates of Interface

// ---- repeating calls

TEST_F(ServerErrors, WithoutANetworkThePlayerCanRetry) {
  Disconnect();
  Sell();
  const Ref<MessagePopup> popup = NextPopup();
  ASSERT_TRUE(popup);
  EXPECT_THAT(Body(popup), testing::HasSubstr("connection to the internet"));
  // The caller must not hear of the failure while the player can still retry. It's called back
  // after the repeated call.
  EXPECT_EQ(answers, 0);

  Connect();
  popup->OnConfirmPressed();
  EXPECT_TRUE(WaitForAnswer());
  EXPECT_EQ(error, ErrorCode::SUCCESS);
  world::Play(1);  // waits until message and spinner are gone
  // Counted again after the extra second, to notice a second callback for the same call.
  EXPECT_EQ(answers, 1);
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
    server.SetAnswer([failure = failure](const Request&) { return failure; });
    Sell();
    const Ref<MessagePopup> popup = NextPopup();
    ASSERT_TRUE(popup);
    EXPECT_EQ(answers, 0);
    // The server has to recover before the confirmation, or the repeated call would fail as well
    // and open another message.
    server.SetAnswer(Ok);
    popup->OnConfirmPressed();
    EXPECT_TRUE(WaitForAnswer());
    EXPECT_EQ(error, ErrorCode::SUCCESS);
    // The last two entries are the failed call and its repetition. Comparing the raw bodies also
    // detects a call that was encoded anew with the same parameters.
    const auto log = server.Log();
    EXPECT_EQ(log.back().body, log[log.size() - 2].body);
    world::Play(1);  // waits until the popup has closed
  }
}

TEST_F(ServerErrors, OneConfirmationRetriesAllPendingCalls) {
  Disconnect();
  Sell();
  bool hasGifts = false;
  calls.giftsGet()->Call(Value::List(), {this, [&](Row<DServerCall>, int) { hasGifts = true; }});
  const Ref<MessagePopup> popup = NextPopup();
  ASSERT_TRUE(popup);
  // The popup may have been opened by carSell alone. Confirming before giftsGet has failed too
  // would not test that one confirmation repeats both.
  EXPECT_TRUE(world::Await([&] { return calls.giftsGet()->GetServer().LastError() == ErrorCode::CALL_ERROR_ID_NORESPONSE; }));

  Connect();
  popup->OnConfirmPressed();
  EXPECT_TRUE(WaitForAnswer());
  EXPECT_TRUE(world::Await([&] { return hasGifts; }));
  world::Play(1);  // waits until the message has closed
  EXPECT_FALSE(popups->CurrentPopup());
}

TEST_F(ServerErrors, ALostSessionIsReopenedOnceTheServerIsReady) {
  // Atomic, because the server's answers are made on another thread than the test.
  std::atomic<bool> isReady = false;
  server.SetAnswer([&isReady](const Request& request) {
    if (request.call == "sessionInit") {
      return isReady ? GameServerDouble::Ok(request, {{"time", 1}}, "session-0002")
                     : GameServerDouble::Error(ErrorCode::DATABASE_UPDATING);
    }
    // Until a sessionInit has succeeded, calls carry another session and are refused. This makes
    // the game request a new session.
    return request.session == "session-0002" ? Ok(request) : GameServerDouble::Error(ErrorCode::SERVER_REQUIRES_INIT);
  });
  // Drops the sale made by the fixture's constructor, which would otherwise be the first entry of
  // the list below.
  server.ForgetCalls();
  Sell();
  const Ref<MessagePopup> popup = NextPopup();
  ASSERT_TRUE(popup);
  isReady = true;
  popup->OnConfirmPressed();
  EXPECT_TRUE(WaitForAnswer());
  EXPECT_EQ(error, ErrorCode::SUCCESS);
  // The first sessionInit fails, since the server isn't ready. After the player's confirmation, the game repeats both calls.
  EXPECT_EQ(server.TakeCalls(), "carSell sessionInit carSell sessionInit carSell");
}

// ---- the message among other popups

// Only one message is shown at a time.
TEST_F(ServerErrors, TheMessageWaitsUntilThePlayerHasClosedThePreviousOne) {
  const auto earlierMessage = MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Store_NoInternet(), {});
  world::Play(.5);  // waits until the message has opened
  Disconnect();
  Sell();
  // No new popup can announce the failure while the earlier message is open, so the test watches
  // the error of the call instead.
  EXPECT_TRUE(world::Await([&] { return calls.carSell()->GetServer().LastError() == ErrorCode::CALL_ERROR_ID_NORESPONSE; }));
  world::Play(1);
  EXPECT_EQ(popups->CurrentPopup(), earlierMessage);

  earlierMessage->OnConfirmPressed();
  world::Play(1);  // waits until the message has closed
  const Ref<MessagePopup> popup = popups->CurrentPopup().As<MessagePopup>();
  ASSERT_TRUE(popup);
  Connect();
  popup->OnConfirmPressed();
  EXPECT_TRUE(WaitForAnswer());
}

TEST_F(ServerErrors, APreviousMessageBelowAnotherPopupMovesUp) {
  const auto earlierMessage = MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Store_NoInternet(), {});
  const auto conversation = UI::Popups::ConversationPopup::ShowConversationPopup(Data_UI::ConvoPopup().Item(0));
  world::Play(1);
  // Puts the conversation on top, so that the earlier message is open but not current. The failed
  // call has to bring up this message instead of adding a second one.
  popups->SetPopupAsCurrent(conversation);
  Disconnect();
  Sell();
  EXPECT_TRUE(world::Await([&] { return popups->CurrentPopup() == earlierMessage; }, 5));
}

// ---- nothing may block the game: neither the spinner nor locked input

TEST_F(ServerErrors, TheSpinnerReturnsAfterARepeatedCallIfTheGameStillWaits) {
  // Both passes show the spinner before the call. In the second, it's hidden while the message is
  // open, and the repeated call must not bring it back.
  for (const bool stillWaits : {true, false}) {
    SCOPED_TRACE(stillWaits ? "the game still waits" : "the game no longer waits");
    Disconnect();
    UI::Spinner::ShowInstantly();
    Sell();
    const Ref<MessagePopup> popup = NextPopup();
    ASSERT_TRUE(popup);
    if (!stillWaits) UI::Spinner::Hide();  // as at the end of another call
    Connect();
    popup->OnConfirmPressed();
    EXPECT_TRUE(WaitForAnswer());
    world::Play(1.5);  // longer than the spinner fades
    EXPECT_EQ(UI::Spinner::IsVisible(), stillWaits);
  }
}

TEST_F(ServerErrors, NothingBlocksTheRetryButton) {
  Disconnect();
  Sell();
  const Ref<MessagePopup> popup = NextPopup();
  ASSERT_TRUE(popup);
  // Spinner and lock are added after the message has opened, so the message has to stay usable
  // under obstacles that appear later.
  UI::Spinner::ShowInstantly();
  UIScreenManager::LockUIInput(true);
  world::Play(2);
  Connect();
  const RectTransform& button = *popup->object->FindDescendant("ConfirmButton")->Get<RectTransform>();
  // A tap at the button's position on the screen passes through the input handling. Calling
  // OnConfirmPressed directly would succeed even if something covered the button.
  Tap(button.ToScreen()(button.Rect().Center()));
  EXPECT_TRUE(WaitForAnswer());
}

TEST_F(ServerErrors, AnExceptionInACallbackLeavesTheGameUsable) {
  UI::Spinner::ShowInstantly();
  UIScreenManager::LockUIInput(true);
  const delegateLoaded onSold(this, [](Row<DServerCall>, int) { throw std::runtime_error("no such car"); });
  calls.carSell()->Call(Value::List{/*items=*/nullptr, "car"}, onSold);
  // This callback replaces the one that counts answers, so WaitForAnswer can't be used. The logged
  // exception shows that the callback has run.
  EXPECT_TRUE(world::Await([&] { return logged.Has("no such car"); }));
  world::Play(1.5);  // longer than the spinner fades
  EXPECT_FALSE(UI::Spinner::IsVisible());
  EXPECT_FALSE(screens->IsInputLocked());
  logged.lines.clear();  // otherwise, the exception would fail the test
}

// ---- errors of the server

TEST_F(ServerErrors, MaintenanceShowsItsDurationAndEndsWithTheFirstAnswer) {
  const struct {
    // Sent along with the error, as text or null. 2600 s are 43.3 minutes and shown as 45, and
    // even a single minute becomes 15 instead of 0. Zero and empty text share one message, while
    // null has its own.
    Value secondsLeft;
    const char* text;
  } cases[] = {
      {.secondsLeft = "1800", .text = "<b>30</b>"},
      {.secondsLeft = "2600", .text = "<b>45</b>"},  // rounded to quarters of an hour
      {.secondsLeft = "60", .text = "<b>15</b>"},
      {.secondsLeft = "0", .text = "completed soon"},
      {.secondsLeft = "", .text = "completed soon"},
      {.secondsLeft = nullptr, .text = "after a few minutes"},
  };
  std::atomic<size_t> refusals = 0;
  server.SetAnswer([&](const Request& request) {
    // Each refusal uses up one case. After the sixth, the counter equals the size of the table and
    // the server answers normally.
    if (refusals == std::size(cases)) return Ok(request);
    return GameServerDouble::Error(ErrorCode::SERVER_MAINTENANCE, /*extra=*/cases[refusals++].secondsLeft);
  });
  Sell();
  // The sale is started once, before the loop. Each confirmation repeats it and so fetches the
  // next case, and the last one leads to the successful answer.
  for (auto& [secondsLeft, text] : cases) {
    const Ref<MessagePopup> popup = NextPopup();
    ASSERT_TRUE(popup);
    EXPECT_THAT(Body(popup), testing::HasSubstr(text));
    EXPECT_TRUE(Storage::ServerSettings().IsMaintenanceMode());
    EXPECT_EQ(answers, 0);
    popup->OnConfirmPressed();
    world::Play(.5);  // waits until the message has closed
  }
  EXPECT_TRUE(WaitForAnswer());
  EXPECT_EQ(answers, 1);
  EXPECT_EQ(error, ErrorCode::SUCCESS);
  EXPECT_FALSE(Storage::ServerSettings().IsMaintenanceMode());
}

TEST_F(ServerErrors, AServerThatCannotWriteShowsTheReason) {
  // Both cases have the same error code, so the game can tell them apart just by the message sent
  // with it.
  const std::pair<const char*, const char*> cases[] = {
      {ErrorCode::diskFull, "free some storage"},
      {ErrorCode::notWritable, "needs access to your storage"},
  };
  for (auto& [reason, text] : cases) {
    server.SetAnswer([reason = reason](const Request&) {
      return GameServerDouble::Reply{WriteJson(Value::Map{{"error", int(ErrorCode::SERVER_BUSY)}, {"message", reason}})};
    });
    Sell();
    const Ref<MessagePopup> popup = NextPopup();
    ASSERT_TRUE(popup);
    EXPECT_THAT(Body(popup), testing::HasSubstr(text));

    server.SetAnswer(Ok);
    popup->OnConfirmPressed();
    EXPECT_TRUE(WaitForAnswer());
    world::Play(1);  // waits until the message has closed
  }
}

TEST_F(ServerErrors, AnOutdatedGameSendsNoMoreCalls) {
  server.SetAnswer([](const Request&) { return GameServerDouble::Error(ErrorCode::SERVER_APP_NEEDS_UPDATING); });
  Sell();
  // The callback must not run, so it can't signal the end of the call. That carSell can be started
  // again shows that the refusal has been processed.
  EXPECT_TRUE(world::Await([&] { return calls.carSell()->CanStartCall(); }));
  EXPECT_EQ(answers, 0) << "the caller was called back, although the player has to update the game";
  server.ForgetCalls();
  Sell();
  world::Play(.5);
  EXPECT_EQ(server.TakeCalls(), "");
  EXPECT_EQ(answers, 0);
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
  // Neither the escape key nor closing the popup from code may dismiss this message, since the
  // player has to decide which device continues.
  PressEscape();
  popup->ClosePopup();
  world::Play(1);
  ASSERT_TRUE(popup && !popup->IsClosing()) << "the message can be closed without a decision";
  server.ForgetCalls();
  popup->OnConfirmPressed();
  EXPECT_TRUE(world::Await([&] {
    return !popup && UIScreenManager::NextScreen() == UIScreenType::None && server.Log().back().call == "sessionActive";
  }));
  // The ID comes from the answer to sessionActive, so this shows that the game has taken over the
  // returned account.
  EXPECT_TRUE(world::Await([&] { return Storage::User().UserID() == 7; }));
  EXPECT_EQ(answers, 0) << "the caller was called back, although the game starts again";
}

// ---- errors that no message explains

// Test fixture: a signed-in player. Otherwise, the game would begin with the login.
struct ErrorsAfterTheLogin : ServerErrors {
  // The constructor of ServerErrors has already made a successful sale, so the error set here
  // affects just the calls of the tests.
  ErrorsAfterTheLogin() {
    Storage::Set("account_userID", int64_t(7));
    Storage::ServerSettings().SetSessionID("session-0001");
    UnbiasedTime::HasSyncedServerTime = true;
    server.SetAnswer([](const Request&) { return GameServerDouble::Error(ErrorCode::EVENT_NO_ROUND_SET); });
  }
  // Opens a screen on which a call fails. Returns the screen to which this leads.
  UIScreenType ScreenAfterErrorOn(UIScreenType screen) {
    Go(screen);
    Sell();
    EXPECT_TRUE(WaitForAnswer());
    // The caller has 1.47 s to handle the error, see DServerCall::FallBackToUserStart.
    world::Play(1.3);
    EXPECT_EQ(UIScreenManager::CurrentScreen(), screen) << "the caller has no time to handle the error";
    // In total, 2.3 s have passed since the answer. The first check at 1.3 s lies before the limit
    // of 1.47 s, this one behind it.
    world::Play(1);
    return UIScreenManager::CurrentScreen();
  }
};

TEST_F(ErrorsAfterTheLogin, DontInterruptTheHomeScreen) { EXPECT_EQ(ScreenAfterErrorOn(UIScreenType::Home), UIScreenType::Home); }

TEST_F(ErrorsAfterTheLogin, LeadFromOtherScreensToTheStartScreen) {
  EXPECT_EQ(ScreenAfterErrorOn(UIScreenType::Rewards), UIScreenType::UserStart);
}
