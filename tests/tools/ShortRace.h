#pragma once
#include "engine/core/Pointers.h"
#include "tools/tester/EngineTestProfile.h"

// Returns a profile for the track tester: a race on a few straight track pieces, without rivals.
inline engine::Shared<KovraEngine::EngineTestProfile> ShortRace() {
  auto profile = engine::MakeShared<KovraEngine::EngineTestProfile>();
  profile->level.mode = KovraEngine::EngineTestProfile::LevelMode::TrackPiece;
  profile->level.trackPieceCount = 4;
  profile->player.vehicle = "gtx";
  return profile;
}
