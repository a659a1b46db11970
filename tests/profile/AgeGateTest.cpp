// The age gate, on which a new player signs in.
#include "core/Timers.h"
#include "engine/interface/Template.h"
#include "tests/profile/Player.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/account/AgeGateScreen.h"
#include "ui/account/PrivacyPopups.h"

// The constructor returns only when the screen's static Instance exists and no transition is
// running, because ConfirmAge goes through that Instance at once.
struct AgeGate : Player {
  AgeGate() {
    world::Make<Timers>();
    engine::Templates::Make("ui/UI", nullptr);
    Answer("sessionInit", Value::Map{{"time", sessionStart}});
    UIScreenManager::SwitchScreen(UIScreenType::AgeGate, {.forceIfTransitioning = true, .recordScreenHistory = false});
    EXPECT_TRUE(world::Await([] { return UI::AgeGateScreen::Instance && !UIScreenManager::Transitioning(); }));
  }
  static void ConfirmAge(int age) {
    UI::AgeGateScreen::Instance->SetAge(age);
    UI::AgeGateScreen::Instance->OnPressConfirmAge();
  }
  template <class Popup> static engine::Ref<Popup> AwaitPopup() {
    // The popup is looked up anew on each call, so the result is the popup that is current after
    // the extra second, not the one that ended the wait.
    const auto current = [] { return UIPopupManager::Instance()->CurrentPopup().As<Popup>(); };
    EXPECT_TRUE(world::Await([&] { return bool(current()); }));
    world::Play(1);  // waits until the popup has opened
    return current();
  }
};

TEST_F(AgeGate, AFailedSignInIsTriedAgain) {
  Refuse("sessionGuest", someError);
  ConfirmAge(30);
  AwaitPopup<UI::Popups::PrivacyTermsPopup>()->OnDeclineClick();  // signs in without the consent
  const auto failure = AwaitPopup<UI::Popups::MessagePopup>();
  ASSERT_TRUE(failure) << "the failure isn't reported";
  // The refused sessionGuest is already on record. Without this line the last wait would succeed
  // at once, even if pressing the button sent nothing.
  server.ForgetCalls();
  failure->OnConfirmPressed();
  EXPECT_TRUE(world::Await([this] { return server.HasReceived("sessionGuest"); }));
}
