#pragma once
#include "engine/core/Callback.h"
#include "game/race/replays/DGhost.h"

class DOpponentSet;
class DRace;
class UserCarData;
namespace engine {
class Texture;
}

// Another player, or one that the computer plays, as the game shows them and races against them.
class OpponentData {
 public:
  OpponentData() = default;
  OpponentData(
      int64_t userID, const std::string& userName, const std::string& countryCode, const std::string& avatarURL, int avatarID);
  virtual ~OpponentData() = default;

  int64_t UserID() const { return userID; }                 // below 0: nobody's
  const std::string& UserName() const { return userName; }  // to the player themselves: "YOU"
  const std::string& CountryCode() const { return countryCode; }
  engine::Shared<DGhost> Ghost() const { return ghost; }
  virtual void SetGhost(engine::Shared<DGhost> to);  // takes over its driver
  std::string ghostURL;                              // where the recording is
  int CharacterIndex = -1;                           // in the set that a computer player was drawn from

  static engine::Shared<DGhost> GetPlayerGhost(Row<DRace> race, float initialDamage);  // the player themselves, for a race

  // ---- pictures; true: one of the game's own
  using AvatarCallback = engine::Callback<engine::Ref<engine::Texture>, bool>;
  void GetAvatar(const AvatarCallback& callback) const;
  static void GetOpponentAvatarTexture(const std::string& url, const AvatarCallback& callback);  // by address
  static void DestroyOpponentAvatarTextures();  // ever new players would fill the memory with their faces

 protected:
  int64_t userID = 0;
  std::string userName, countryCode, avatarURL;  // the picture's address, or the name of one of the game's
  int avatarID = 0;
  engine::Shared<DGhost> ghost;
};

// With the place on a leaderboard, for points or for a time, and the car that was driven.
class OpponentLeaderboardData : public OpponentData {
 public:
  using Descriptor = KovraEngine::Vehicles::VehicleDescriptor;
  using OpponentData::OpponentData;

  int Rank() const { return rank; }  // from 1
  int RankChange() const { return rankChange; }
  int64_t Score() const { return score; }  // -1: it is about time
  float Time() const { return time; }      // s; -1: it is about points
  int64_t Meta() const { return meta; }    // shown beside it; -1: nothing
  const Descriptor& CarDisplay() const { return carDisplay; }
  Row<DCar> Car() const { return carDisplay.CarData(); }
  int CarPI() const { return carPI; }  // -1: not known

  void UpdateRank(int newRank, int change) {
    rank = newRank;
    rankChange = change;
  }
  void UpdateScore(int64_t points, int64_t newMeta) {
    time = -1;
    score = points;
    meta = newMeta;
  }
  void UpdateTime(float newTime, int64_t newMeta) {
    time = newTime;
    score = -1;
    meta = newMeta;
  }
  void SetCarData(const Descriptor& descriptor, int pi) {
    carDisplay = descriptor;
    carPI = pi;
  }
  void OverrideCarData(UserCarData& carData);  // with one of the player's
  void SetGhost(engine::Shared<DGhost> to) override;

  static engine::Shared<OpponentLeaderboardData> BuildFromPlayerData();  // the player's own row, still empty
  static engine::Shared<OpponentLeaderboardData> GenerateAIOpponent(
      int playerPI, const DOpponentSet& opponentSet, int characterIndex, int score, int minRelativePI, int maxRelativePI);

 private:
  int rank = 0, rankChange = 0, carPI = 0;
  int64_t score = 0, meta = 0;
  float time = 0;
  Descriptor carDisplay;
};
