#pragma once
#include <vector>
#include "engine/core/Routine.h"
#include "engine/core/Scene.h"

struct EngineStateEvent;

namespace KovraEngine {

// The celebration on the road behind a finish. If the player wins at the finish line of this piece of road, the contents move to
// the line and replace the plain finish.
class WinnersWelcome : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> party;                // the contents; inactive until the player has won
  engine::Ref<engine::SceneObject> board;                // part of the party that shows the player's place, in races against others
  std::vector<engine::Ref<engine::SceneObject>> places;  // first, second …: only the player's place is shown
  engine::Ref<engine::SceneObject> encore;  // part of the party that starts after the slow motion; null in tunnels and caves
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;

 private:
  void OnStateChanged(const EngineStateEvent& event);
  bool HasWonHere() const;
  void Begin();
  static void DelayResults();
  engine::Routine BeginEncore();
};

}  // namespace KovraEngine
