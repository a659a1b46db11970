#pragma once
#include <string>
#include "engine/interface/Graphics.h"
#include "game/profile/UserData.h"

class UIPopupBase;

namespace UI {

// Buttons that link the player to accounts of social networks, and unlink them. For adults only. Names call this login or
// connecting, and logout or disconnecting.
class SocialSettingsModule : public engine::Component {
 public:
  engine::Callback<std::string> onPressed;  // the network's name, for analytics
  engine::Callback<> onLoginConfirmed;      // linked, without a change of player
  engine::Callback<> onPlayerSwapped;       // the account belongs to another player, with whom the game restarts
  engine::Callback<> onLogoutConfirmed;     // unlinked

  void RefreshSocialButtons();
  // Called by the buttons: link the account, or unlink it if it is linked.
  void OnPressedLoginFacebook() { Press(SocialNetworkID::Facebook); }
  void OnPressedLoginGooglePlay() { Press(SocialNetworkID::GooglePlay); }

  void AtCreation() override;
  void AtEnable() override { RefreshSocialButtons(); }
  void Declare(engine::Declaration& d) override;

 private:
  void Press(SocialNetworkID network);

  // ---- linking
  enum class LinkedPlayer { Current, AccountOwner };  // AccountOwner: switches to the player already linked to that account
  void OnTryToConnectSocial();                        // links the account, but asks first for consent to the terms if it is missing
  void LoginSocial(LinkedPlayer player);
  void OnLoginAttemptReturned(Row<DServerCall> item, int error);
  void OnConfirmSocialLoginNewAccount(engine::Ref<UIPopupBase> popup);  // the player has decided whether to switch
  void RestartWithOtherPlayer();

  // ---- unlinking
  void WillDisconnectDestroyAccount();  // unlinks the account, but asks first if that turns the player into a guest
  void DisconnectSocialNetwork();
  void OnDisconnectReturned(Row<DServerCall> item, int error);

  engine::Ref<engine::SceneObject> facebookButton;
  engine::Ref<engine::SceneObject> googlePlayButton;
  engine::Ref<engine::TextLabel> facebookConnectText;
  engine::Ref<engine::TextLabel> googlePlayConnectText;
  SocialNetworkID pendingSocialNetwork = SocialNetworkID::None;  // the network that is being linked or unlinked
};

}  // namespace UI
