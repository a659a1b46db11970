#pragma once
#include <cstdint>
#include <string>
#include "engine/core/Callback.h"
#include "game/race/replays/DGhost.h"

class DOpponentSet;
class DRace;
class UserCarData;
namespace engine {
class Texture;
}

// An opponent: another player, or one controlled by the computer.
class OpponentData {
 public:
  OpponentData() = default;
  OpponentData(
      int64_t userID, const std::string& userName, const std::string& countryCode, const std::string& avatarURL, int avatarID);
  virtual ~OpponentData() = default;

  int64_t UserID() const { return userID; }                 // below 0: controlled by the computer
  const std::string& UserName() const { return userName; }  // "YOU" for the player
  const std::string& CountryCode() const { return countryCode; }
  int CharacterIndex = -1;  // for computer opponents: index in the opponent set

  // ---- the ghost that drives the opponent's car in a race
  engine::Shared<DGhost> Ghost() const { return ghost; }  // null: none yet
  virtual void SetGhost(engine::Shared<DGhost> to);       // also copies the name and avatar of the ghost's driver
  std::string ghostURL;                                   // address from which the ghost is loaded
  // Creates a ghost that describes the player and their car. initialDamage: 0 to 1.
  static engine::Shared<DGhost> GetPlayerGhost(Row<DRace> race, float initialDamage = 0);

  // ---- avatars; the callback's flag is true for the game's own images
  using AvatarCallback = engine::Callback<engine::Ref<engine::Texture>, bool>;
  void GetAvatar(const AvatarCallback& callback) const;
  static void GetOpponentAvatarTexture(const std::string& url, const AvatarCallback& callback);  // from a web address
  static void DestroyOpponentAvatarTextures();                                                   // frees the downloaded avatars

 protected:
  int64_t userID = 0;
  std::string userName;
  std::string countryCode;
  std::string avatarURL;  // web address, or the name of one of the game's images
  int avatarID = 0;       // number of one of the game's avatars, used without an avatarURL
  engine::Shared<DGhost> ghost;
};

// An entry of a leaderboard: an opponent or the player, with rank, score and car.
class OpponentLeaderboardData : public OpponentData {
 public:
  using Descriptor = KovraEngine::Vehicles::VehicleDescriptor;
  using OpponentData::OpponentData;

  // ---- rank and score
  int Rank() const { return rank; }        // from 1; below 1: none
  int64_t Score() const { return score; }  // -1: none
  int64_t Meta() const { return meta; }    // additional value shown with the score; -1: none
  void UpdateRank(int newRank, int change = 0) {
    rank = newRank;
    rankChange = change;
  }
  void UpdateScore(int64_t points, int64_t newMeta = -1) {
    time = -1;
    score = points;
    meta = newMeta;
  }

  // ---- the car
  const Descriptor& CarDisplay() const { return carDisplay; }
  Row<DCar> Car() const { return carDisplay.CarData(); }
  int CarPI() const { return carPI; }  // performance index; below 1: not known
  void SetCarData(const Descriptor& descriptor, int pi) {
    carDisplay = descriptor;
    carPI = pi;
  }
  void OverrideCarData(UserCarData& carData);         // uses one of the player's cars
  void SetGhost(engine::Shared<DGhost> to) override;  // also copies the ghost's car

  // ---- creating entries
  static engine::Shared<OpponentLeaderboardData> BuildFromPlayerData();  // the player's own entry, without a score
  // Creates a computer opponent with this character of the set. score: its points for the race. The performance index of its car is
  // playerPI, plus a random number from minRelativePI to below maxRelativePI, plus one from the range of the set.
  static engine::Shared<OpponentLeaderboardData> GenerateAIOpponent(
      int playerPI, const DOpponentSet& opponentSet, int characterIndex, int score, int minRelativePI, int maxRelativePI);

  // ---- not called by the game yet
  int RankChange() const { return rankChange; }
  // An entry can have a time instead of a score. The other value is -1.
  float Time() const { return time; }  // s
  void UpdateTime(float newTime, int64_t newMeta) {
    time = newTime;
    score = -1;
    meta = newMeta;
  }

 private:
  int rank = 0;
  int rankChange = 0;
  int carPI = 0;
  int64_t score = 0;
  int64_t meta = 0;
  float time = 0;
  Descriptor carDisplay;
};
