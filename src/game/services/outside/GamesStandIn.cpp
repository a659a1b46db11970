/*
 * Opens the game's own achievements popup in place of a platform's, and answers leaderboard
 * requests with an error message. The callbacks run before the methods return, so a caller must be
 * ready for them during its own call.
 */
#include "engine/core/Static.h"
#include "game/services/outside/GamesService.h"
#include "toolkit/framework/UIPopupManager.h"

using namespace engine;

namespace {

struct OwnGames : GamesService {
  void ShowAchievements(Shown answer) override {
    UIPopupManager::Open(UIPopupType::Achievements);
    answer("");
  }
  void ShowLeaderboard(const std::string&, bool, Shown answer) override { answer("this platform has no leaderboards"); }
  // The score of 0 means nothing here; the message tells that there is none.
  void LoadTopScore(const std::string&, bool, bool, Scored answer) override { answer("", 0, "this platform has no leaderboards"); }
};

}  // namespace

static Static<std::shared_ptr<GamesService>> games;

GamesService& GamesService::Instance() { return games ? *games : *(games = std::make_shared<OwnGames>()); }
void GamesService::Use(std::shared_ptr<GamesService> other) { games = std::move(other); }
