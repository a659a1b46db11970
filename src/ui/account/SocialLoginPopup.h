#pragma once
#include "engine/core/Value.h"
#include "ui/framework/MessagePopup.h"

namespace UI::Popups {

// The account at a network belongs to another player already: shows both, and lets the player choose. Confirmed: the other one.
class SocialLoginPopup : public MessagePopup {
 public:
  static void ShowSocialLoginPopup(const engine::Value& otherUser, const std::string& network, const ClosedCallback& popupClosedCallback);
  void Declare(engine::Declaration& d) override;

 private:
  struct Summary { std::string name; int level, cars, cash, gold; };
  static void Show(engine::Ref<engine::SceneObject> where, const Summary& user);
  engine::Ref<engine::SceneObject> playerInfo, otherInfo;
};

}  // namespace UI::Popups
