/*
 * Lets a player continue as a guest or through a social network, and then choose a name. Both ways
 * meet in ChooseName: the guest button calls it directly, and the social settings module reaches
 * it through onLoginConfirmed. The name popup reports back to OnNamePopupClosed, which leaves the
 * screen only if a name was confirmed. Otherwise the player stays here and can start again.
 */
#include "ui/account/LoginScreen.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/ui/ConvoPopup.h"
#include "game/meta/missions/FTUETracker.h"
#include "game/profile/UserData.h"
#include "game/profile/UserTutorialData.h"
#include "toolkit/framework/AnimationHelper.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/account/NameGeneratorPopup.h"
#include "ui/account/SocialSettingsModule.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/dialogue/ConversationPopupBaseModule.h"

using namespace engine;
using UI::Popups::ConversationPopup, UI::Popups::NameGeneratorPopup;

namespace UI {

REGISTER(LoginScreen);

void LoginScreen::Declare(Declaration& d) {
  UIScreenBase::Declare(d);
  FIELD(headline);
  FIELD(body);
  CALL(OnPressedLoginGuest);
}

Routine LoginScreen::OnScreenOpen() {
  ShowExplanation();
  // The headline and the text below it invite to social networks, which are for adults.
  headline->object->SetActive(Storage::User().IsAdult());
  body->SetActive(Storage::User().IsAdult());
  KovraAudio::AudioManager::PlayMainMusic();
  Data_Common::Tracking().Screen_Login()->LogScreen();

  // Connected before the wait below, so that the buttons already respond while the screen is still
  // opening.
  const Ref<SocialSettingsModule> socialSettings = object->Get<SocialSettingsModule>();
  socialSettings->onPressed = To<&LoginScreen::TrackPress>(this);
  socialSettings->onLoginConfirmed = To<&LoginScreen::ChooseName>(this);

  const Ref<TextLabel> bodyText = body->Get<TextLabel>();
  bodyText->SetVisibleCount(/*characters=*/0);  // appears letter by letter once the screen is open
  co_await UIScreenBase::OnScreenOpen();
  // The body is inactive for players who aren't adults, so there is no text to reveal and no sound
  // to start.
  if (!body->IsActive()) co_return;
  Data_Audio::sounds().UIMissionText()->Play();
  AnimationHelper::RevealText(bodyText, To(this, [] { Data_Audio::sounds().UIMissionText()->Stop(); }));
}

void LoginScreen::ShowExplanation() {
  Popups::ConversationPopupSettings settings;
  settings.IgnoreInput = true;
  explanation = ConversationPopup::ShowConversationPopup(Data_UI::ConvoPopup().Login_Screen(), settings);
  // The popup or its panel may be missing; the screen then works without the explanation.
  if (explanation && explanation->currentPanel) explanation->currentPanel->KeepClearOf(*headline);
}

Routine LoginScreen::OnScreenClose() {
  // The screen can close while the text is still appearing, before the callback of RevealText has
  // stopped the sound.
  Data_Audio::sounds().UIMissionText()->Stop();
  if (explanation) explanation->ClosePopup();
  co_await UIScreenBase::OnScreenClose();
}

void LoginScreen::TrackPress(const std::string& button) {
  Data_Common::Tracking().Event_Social()->LogEvent({.action = {"Press"}, .label = {button}});
}

void LoginScreen::OnPressedLoginGuest() {
  TrackPress("Guest");
  // Completed before a name is chosen, so it counts even if the player then backs out of the name
  // popup.
  FTUETracker::CompleteObjective("Login", {.values = {{"Account Type", "Guest"}}});
  ChooseName();
}

void LoginScreen::ChooseName() {
  NameGeneratorPopup::ShowNameGeneratorPopup(To<&LoginScreen::OnNamePopupClosed>(this), /*backButtonAllowed=*/true);
}

void LoginScreen::OnNamePopupClosed(Ref<UIPopupBase> closed) {
  const Ref<NameGeneratorPopup> namePopup = closed.As<NameGeneratorPopup>();
  // If the player backed out, registration stays incomplete and this screen remains open.
  if (!namePopup || !namePopup->UserHasConfirmed()) return;
  Storage::User().SetRegistrationComplete();
  const bool hasOpenedTutorial = Storage::User().TutorialData().CheckTutorialAtStartup();
  // CheckTutorialAtStartup may have opened the tutorial itself; a second switch here would take
  // the player away from it.
  if (!hasOpenedTutorial) UIScreenManager::SwitchScreen(UIScreenType::UpdatingContent, {.recordScreenHistory = false});
}

}  // namespace UI
