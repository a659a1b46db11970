#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include "engine/core/Callback.h"

// The platform's own achievements and leaderboards, for players who are signed in there. This platform has none: its stand-in shows
// the game's achievements, and knows no scores.
class GamesService {
 public:
  using Shown = engine::Callback<const std::string&>;                                // what went wrong; "": nothing
  using Scored = engine::Callback<const std::string&, int64_t, const std::string&>;  // whose, how much; what went wrong

  virtual ~GamesService() = default;
  virtual void ShowAchievements(Shown answer) = 0;
  virtual void ShowLeaderboard(const std::string& id, bool daily, Shown answer) = 0;  // "": all of them
  virtual void LoadTopScore(const std::string& id, bool daily, bool friendsOnly, Scored answer) = 0;

  static GamesService& Instance();
  static void Use(std::shared_ptr<GamesService> other);  // until the game begins anew
};
