#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include "engine/core/Value.h"
#include "game/data/DData.h"
#include "toolkit/framework/MessagePopup.h"

class DGameMode;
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
    std::optional<int64_t> lastPlayed;  // ticks; none if unknown, and for the current player
    int level = 0;
    int cars = 0;
    int cash = 0;
    int gold = 0;
    int respect = 0;  // versus points
  };
  static PlayerSummary SummaryOfCurrentPlayer(Row<DGameMode> versus);
  static PlayerSummary SummaryOfOtherPlayer(const engine::Value& otherUser, Row<DGameMode> versus);
  // avatarOwner: the same player, in the form that can load the avatar.
  static void ShowPlayer(engine::Ref<engine::SceneObject> container, const PlayerSummary& summary, const OpponentData& avatarOwner);

  engine::Ref<engine::SceneObject> playerInfo;  // the current player
  engine::Ref<engine::SceneObject> otherInfo;
};

}  // namespace UI::Popups
