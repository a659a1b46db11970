#pragma once
#include "engine/interface/Graphics.h"
#include "game/profile/UserData.h"

class UIPopupBase;

namespace UI {

// Buttons that tie the player to accounts at social networks, and untie them. For adults only.
class SocialSettingsModule : public engine::Component {
 public:
  engine::Callback<std::string> onPressed;  // the network's name, for analytics
  engine::Callback<> onLoginConfirmed;      // the player is linked now, and still the same
  engine::Callback<> onPlayerSwapped;       // the account was another player's: the game begins anew with them
  engine::Callback<> onLogoutConfirmed;     // and no longer
  void RefreshSocialButtons();
  void OnPressedLoginFacebook() { Press(SocialNetworkID::Facebook); }
  void OnPressedLoginGooglePlay() { Press(SocialNetworkID::GooglePlay); }

  void AtCreation() override;
  void AtEnable() override { RefreshSocialButtons(); }
  void Declare(engine::Declaration& d) override;

 private:
  void Press(SocialNetworkID network);
  void OnTryToConnectSocial();
  void LoginSocial(bool takesOver);
  void WillDisconnectDestroyAccount();
  void DisconnectSocialNetwork();
  void OnLoginAttemptReturned(Row<DServerCall> item, int error);
  void OnDisconnectReturned(Row<DServerCall> item, int error);
  void OnConfirmSocialLoginNewAccount(engine::Ref<UIPopupBase> popup);

  engine::Ref<engine::SceneObject> facebookButton, googlePlayButton;
  engine::Ref<engine::TextLabel> facebookConnectText, googlePlayConnectText;
  SocialNetworkID pendingSocialNetwork = SocialNetworkID::None;  // of what is going on
};

}  // namespace UI
