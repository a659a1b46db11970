/*
 * Answers requests for achievements with a popup of the game, and requests for scores with an
 * error text. Nothing is deferred: each callback runs before the method that received it returns,
 * so callers must be ready for it by then.
 */
#include "engine/core/Static.h"
#include "game/services/external/GamesService.h"
#include "toolkit/framework/UIPopupManager.h"

using namespace engine;

namespace {

constexpr const char* noLeaderboards = "this platform has no leaderboards";

// Shows the game's own achievements. There are no leaderboards.
struct LocalGamesService : GamesService {
  void ShowAchievements(ShownCallback callback) override {
    UIPopupManager::Open(UIPopupType::Achievements);
    callback("");
  }
  void ShowLeaderboard(const std::string&, bool, ShownCallback callback) override { callback(noLeaderboards); }
  // The empty name and the 0 are no result; the error text tells the caller so.
  void LoadTopScore(const std::string&, bool, bool, ScoreCallback callback) override { callback("", 0, noLeaderboards); }
};

}  // namespace

static Static<std::shared_ptr<GamesService>> games;

GamesService& GamesService::Instance() {
  if (!games) games = std::make_shared<LocalGamesService>();
  return *games;
}
void GamesService::SetInstance(std::shared_ptr<GamesService> instance) { games = std::move(instance); }
