/*
 * Links and unlinks the player's Facebook or Google Play account. A press stores the network in
 * pendingSocialNetwork, which the later steps read, since the server replies and popup answers
 * don't carry it. Linking can take two logins: the first for the current player and, if the
 * account turns out to belong to someone else and the player agrees to switch, a second one that
 * takes over. Unlinking asks first only if it would leave a guest. Results reach the owner through
 * the callbacks declared in the header.
 */
#include "ui/account/SocialSettingsModule.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/ui/Copy/Settings.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/meta/missions/FTUETracker.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "game/services/SocialLogin.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/account/PrivacyPopups.h"
#include "ui/account/SocialLoginPopup.h"

using namespace engine;
using UI::Popups::MessagePopup;

namespace UI {

REGISTER(SocialSettingsModule);

void SocialSettingsModule::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(facebookButton);
  FIELD(googlePlayButton);
  FIELD(facebookConnectText);
  FIELD(googlePlayConnectText);
  CALL(OnPressedLoginFacebook);
  CALL(OnPressedLoginGooglePlay);
}

void SocialSettingsModule::AtCreation() {
  // Together with the refresh in AtEnable, this keeps the captions right if the user data changes
  // while the buttons are on screen.
  Storage::User().OnUserInfoChanged.Add<&SocialSettingsModule::RefreshSocialButtons>(this);
}

void SocialSettingsModule::RefreshSocialButtons() {
  const UserData& user = Storage::User();
  // Both buttons follow the same rule: age decides whether they are visible, the link only which
  // caption they carry.
  const auto show = [&](Ref<SceneObject> button, Ref<TextLabel> caption, bool isLinked) {
    button->SetActive(user.IsAdult());
    caption->SetText((isLinked ? UICopy::Settings_User_Disconnect() : UICopy::Settings_User_Login())->copy());
  };
  show(facebookButton, facebookConnectText, user.HasFacebook());
  show(googlePlayButton, googlePlayConnectText, user.HasGooglePlay());
}

// False also for a null popup or one of another type, so callers can treat everything except a
// clear confirmation as a refusal.
static bool IsConfirmed(Ref<UIPopupBase> popup) {
  const auto messagePopup = popup.As<MessagePopup>();
  return messagePopup && messagePopup->Response() == MessagePopup::MessageResponse::Confirm;
}

void SocialSettingsModule::Press(SocialNetworkID network) {
  // Has to be set before either branch below, because both read it at once or in a later callback.
  pendingSocialNetwork = network;
  const bool isFacebook = network == SocialNetworkID::Facebook;
  const bool isLinked = isFacebook ? Storage::User().HasFacebook() : Storage::User().HasGooglePlay();
  onPressed(isFacebook ? "Facebook" : "Google Play");
  if (isLinked) WillDisconnectDestroyAccount();  // unlinks the account
  else OnTryToConnectSocial();                   // links an account
}

// ---- linking

void SocialSettingsModule::OnTryToConnectSocial() {
  if (UserSettingsData::GDPR_HasConsented()) return LoginSocial(LinkedPlayer::Current);
  // Without consent the flow ends here: no login has started and no spinner is showing, so there
  // is nothing to undo.
  Popups::PrivacyTermsNoticeFullPopup::ShowTermsNoticeFullPopup(To(this, [this](Ref<UIPopupBase> popup) {
    const auto terms = popup.As<Popups::PrivacyTermsNoticeFullPopup>();
    if (terms && terms->hasConfirmed()) LoginSocial(LinkedPlayer::Current);
  }));
}

// Runs once with Current and, after a conflict, again with AccountOwner. Only the second run sets
// takesOver; both end in OnLoginAttemptReturned.
void SocialSettingsModule::LoginSocial(LinkedPlayer player) {
  Spinner::Show();
  SocialLogin::LoginSocial(pendingSocialNetwork, To<&SocialSettingsModule::OnLoginAttemptReturned>(this),
      {.takesOver = player == LinkedPlayer::AccountOwner});
}

void SocialSettingsModule::OnLoginAttemptReturned(Row<DServerCall> item, int error) {
  Spinner::Hide();
  const std::string networkName = SocialLogin::GetNameOfSocialNetwork(pendingSocialNetwork);

  // Not treated as a failure: the reply then carries the other player's data, which the popup
  // needs for its comparison. The login stays pending until OnConfirmSocialLoginNewAccount either
  // repeats it or logs out.
  const bool belongsToOtherPlayer =
      error == ErrorCode::WRONG_FACEBOOK_ACCOUNT_ERROR || error == ErrorCode::WRONG_GOOGLEPLAY_ACCOUNT_ERROR;
  if (belongsToOtherPlayer) {
    Popups::SocialLoginPopup::ShowSocialLoginPopup(
        item->GetData(), networkName, To<&SocialSettingsModule::OnConfirmSocialLoginNewAccount>(this));
    return;
  }

  if (error != ErrorCode::SUCCESS) {
    MessagePopup::ShowMessagePopup(
        Data_UI::MessagePopup().Login_Failed().Get(), /*popupClosedCallback=*/{}, {networkName, std::to_string(error)});
    return;
  }

  // Reached by both kinds of success, so the objective also counts if the login has changed the
  // player.
  FTUETracker::CompleteObjective("Login", {.values = {{"Account Type", "Social"}}});
  // A swap has to restart the game even if this component is gone by now. The plain confirmation
  // only matters to an owner that still shows it.
  if (Storage::User().DidSwapUser()) RestartWithOtherPlayer();
  else if (!IsDestroyed()) onLoginConfirmed();
}

// Tells the owner first, while the old screens still exist. The history is cleared and the new
// screen kept out of it, so that no way back leads to screens of the previous player.
void SocialSettingsModule::RestartWithOtherPlayer() {
  onPlayerSwapped();
  UIScreenManager::ClearScreenHistory();
  UIScreenManager::SwitchScreen(UIScreenType::UpdatingContent, {.forceIfTransitioning = true, .recordScreenHistory = false});
  UIPopupManager::CloseAllActivePopups();  // not earlier, so that the popups stay visible until the new screen covers them
}

void SocialSettingsModule::OnConfirmSocialLoginNewAccount(Ref<UIPopupBase> popup) {
  // Declining ends the session with the network, and the current player stays as they are.
  if (!IsConfirmed(popup)) return SocialLogin::Logout(pendingSocialNetwork);
  UserData& user = Storage::User();
  // A guest who switches to another account can't return to the old one. In the first tutorials, there is nothing to lose yet.
  const bool losesProgress = user.IsGuest() && !user.TutorialData().IsInRestrictedTutorial();
  // For example, a guest past the first tutorials gets the second question, while a guest still in
  // them, or a player who isn't a guest, switches right away.
  if (!losesProgress) return LoginSocial(LinkedPlayer::AccountOwner);

  // Same outcomes as for the first popup: confirming repeats the login as the account's owner,
  // anything else logs out.
  const auto onAnswered = [this](Ref<UIPopupBase> question) {
    if (IsConfirmed(question)) LoginSocial(LinkedPlayer::AccountOwner);
    else SocialLogin::Logout(pendingSocialNetwork);
  };
  MessagePopup::ShowMessagePopup(
      Data_UI::MessagePopup().Login_ChangeWillLoseGuest().Get(), To(this, onAnswered), {user.DisplayName()});
}

// ---- unlinking

void SocialSettingsModule::WillDisconnectDestroyAccount() {
  // Players who keep another way to sign in skip the question.
  if (!Storage::User().WillDisconnectRevertToGuest(pendingSocialNetwork)) return DisconnectSocialNetwork();
  MessagePopup::ShowMessagePopup(
      Data_UI::MessagePopup().Login_DisconnectWillTurnGuest().Get(), To(this, [this](Ref<UIPopupBase> popup) {
        if (IsConfirmed(popup)) DisconnectSocialNetwork();
      }));
}

void SocialSettingsModule::DisconnectSocialNetwork() {
  Spinner::Show();
  SocialLogin::DisconnectSocial(pendingSocialNetwork, To<&SocialSettingsModule::OnDisconnectReturned>(this));
}

void SocialSettingsModule::OnDisconnectReturned(Row<DServerCall> item, int error) {
  Spinner::Hide();
  // If the server says that there is no such link, the goal is already reached, so this counts as
  // success and the owner is told as usual.
  const bool wasAlreadyUnlinked =
      error == ErrorCode::DOES_NOT_HAVE_FACEBOOK_ERROR || error == ErrorCode::DOES_NOT_HAVE_GOOGLEPLAY_ERROR;
  if (error != ErrorCode::SUCCESS && !wasAlreadyUnlinked) return ShowUnhandledError(item.Get(), error);
  if (!IsDestroyed()) onLogoutConfirmed();
}

}  // namespace UI
