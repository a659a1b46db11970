/*
 * Supplies GameEngine's tracking hooks for start, pause, crash, win and loss, which all go to
 * engine::NotBuilt under one name, DTracking::LogEvent.
 */
#include "engine/core/NotBuilt.h"
#include "race/session/GameEngine.h"

// What analytics hear of a race.

void GameEngine::TrackStart() { engine::NotBuilt("DTracking::LogEvent"); }
void GameEngine::TrackPause(const char*) { engine::NotBuilt("DTracking::LogEvent"); }
void GameEngine::TrackPlayerCrash() { engine::NotBuilt("DTracking::LogEvent"); }
void GameEngine::TrackWin() { engine::NotBuilt("DTracking::LogEvent"); }
void GameEngine::TrackLoss() { engine::NotBuilt("DTracking::LogEvent"); }
