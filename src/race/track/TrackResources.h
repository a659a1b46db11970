#pragma once
#include "data/races/DRace.h"
#include "engine/core/NotBuilt.h"
#include "engine/core/Routine.h"
#include "engine/core/Scene.h"

class DQuality;

namespace KovraEngine {

// What stands on a track piece only at some difficulty, in some stories, or at some quality: loaded when the piece is placed.
class TrackResources : public engine::Component {
 public:
  void LoadDifficultyObjects(int, bool) { engine::NotBuilt("TrackResources::LoadDifficultyObjects"); }
  void LoadStoryObjects(Row<DRace>) { engine::NotBuilt("TrackResources::LoadStoryObjects"); }
  void LoadQualityObjects(Row<DQuality>) { engine::NotBuilt("TrackResources::LoadQualityObjects"); }
  void LoadCustomObjects() { engine::NotBuilt("TrackResources::LoadCustomObjects"); }
};

}  // namespace KovraEngine
