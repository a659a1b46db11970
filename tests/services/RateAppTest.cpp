/*
 * Checks that "later" lets the request for a rating appear again, whereas "no" ends it for good.
 */
#include "engine/storage/Settings.h"
#include "game/services/RateApp.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/framework/MessagePopup.h"

using namespace engine;

TEST_F(Interface, AnAnsweredRequestForARatingIsNotRepeated) {
  // Returns an empty reference if no popup has opened, which the last check expects.
  const auto askForRating = [&] {
    RateApp::ShowRateUsPopup();
    world::Play(1);
    return popups->GetPopupInstance<UI::Popups::MessagePopup>(UIPopupType::Message);
  };
  askForRating()->OnCancelPressed();  // later
  world::Play(1);
  askForRating()->OnOtherPressed();  // no
  world::Play(1);
  EXPECT_FALSE(askForRating());
}
