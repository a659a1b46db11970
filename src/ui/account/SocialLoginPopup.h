#pragma once
#include <cstdint>
#include <string>
#include "engine/core/Value.h"
#include "toolkit/framework/MessagePopup.h"

class OpponentData;

namespace UI::Popups {

// Opens if a social network account is already linked to another player. Compares both players; confirming switches to the other
// one.
class SocialLoginPopup : public MessagePopup {
 public:
  // otherUser: the other player, as the server describes them when it refuses to link the account.
  // network: name of the social network, such as "Facebook".
  static void ShowSocialLoginPopup(
      const engine::Value& otherUser, const std::string& network, const ClosedCallback& popupClosedCallback);
  void Declare(engine::Declaration& d) override;

 private:
  struct PlayerSummary {
    std::string name;
    int64_t lastPlayed = 0;  // ticks; 0: unknown, or now
    int level = 0;
    int cars = 0;
    int cash = 0;
    int gold = 0;
    int respect = 0;  // versus points
  };
  // avatarOwner: the same player, whose avatar it loads.
  static void ShowPlayer(engine::Ref<engine::SceneObject> container, const PlayerSummary& summary, const OpponentData& avatarOwner);
  engine::Ref<engine::SceneObject> playerInfo;
  engine::Ref<engine::SceneObject> otherInfo;
};

}  // namespace UI::Popups
