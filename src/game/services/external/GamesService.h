#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include "engine/core/Callback.h"

// The platform's own achievements and leaderboards, for players who are signed in there. This platform has none: the stand-in shows
// the game's achievements, and has no scores.
class GamesService {
 public:
  using ShownCallback = engine::Callback<const std::string&>;  // gets "" when the page is shown, or an error message if it can't be
  // Gets the name and score of the best player, and an error message or "".
  using ScoreCallback = engine::Callback<const std::string&, int64_t, const std::string&>;

  virtual ~GamesService() = default;
  virtual void ShowAchievements(ShownCallback callback) = 0;
  // id: "" for all leaderboards; daily: only the results of this day; friendsOnly: only those of the player's friends
  virtual void ShowLeaderboard(const std::string& id, bool daily, ShownCallback callback) = 0;
  virtual void LoadTopScore(const std::string& id, bool daily, bool friendsOnly, ScoreCallback callback) = 0;

  static GamesService& Instance();
  static void SetInstance(std::shared_ptr<GamesService> instance);  // replaces the instance until the game restarts
};
