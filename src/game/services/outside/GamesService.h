#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include "engine/core/Callback.h"

// The platform's own achievements and leaderboards, for players who are signed in there. This platform has none: the stand-in shows
// the game's achievements, and has no scores.
class GamesService {
 public:
  using Shown = engine::Callback<const std::string&>;                                // an error message, or ""
  using Scored = engine::Callback<const std::string&, int64_t, const std::string&>;  // name, score, and an error message or ""

  virtual ~GamesService() = default;
  virtual void ShowAchievements(Shown answer) = 0;
  virtual void ShowLeaderboard(const std::string& id, bool daily, Shown answer) = 0;  // "": all leaderboards
  virtual void LoadTopScore(const std::string& id, bool daily, bool friendsOnly, Scored answer) = 0;

  static GamesService& Instance();
  static void Use(std::shared_ptr<GamesService> other);  // until the game restarts
};
