#pragma once
#include <vector>
#include "engine/core/Routine.h"
#include "engine/core/Scene.h"

struct EngineStateEvent;

namespace KovraEngine {

// The celebration on a piece of road at the finish. If the player wins at the finish line of this piece, the party moves to the
// line and replaces the plain finish.
class WinnersWelcome : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> party;                // all that is shown; inactive until the player has won
  engine::Ref<engine::SceneObject> board;                // part of the party that shows the player's place, in races against others
  std::vector<engine::Ref<engine::SceneObject>> places;  // the numbers on the board, from the first place on; only one is shown
  engine::Ref<engine::SceneObject> encore;  // part of the party that starts after the slow motion; null in tunnels and caves

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;

 private:
  void OnStateChanged(const EngineStateEvent& event);
  bool HasWonHere() const;
  void BeginParty();
  void ShowPlace() const;
  engine::Routine DelayEncore();
};

}  // namespace KovraEngine
