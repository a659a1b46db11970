#pragma once
#include "game/race/cinematics/ScriptedSequenceSelector.h"

struct EngineStateEvent;

namespace KovraEngine {

// On the road behind a finish. Whoever wins there is greeted: what it holds comes to the line, in place of the plain finish.
class WinnersWelcome : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> party;                // off until then
  engine::Ref<engine::SceneObject> board;                // in it, for races against others
  std::vector<engine::Ref<engine::SceneObject>> places;  // first, second …: the player's is shown
  engine::Ref<engine::SceneObject> encore;               // in the party, for when time runs again; none where there is no sky
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtDestruction() override;

 private:
  void OnStateChanged(const EngineStateEvent& event);
  bool HasWonHere() const;
  void Begin();
  engine::Routine BeginEncore();
};

// Holds where a race ends at its line, and not on the way there.
class AtFinishCondition : public engine::Component, public ISelectorCondition {
 public:
  static bool IsPlayerAtFinish();
  bool Test(const ScriptedSequence&) const override { return IsPlayerAtFinish() != m_Invert; }
  bool m_Invert = false;
  void Declare(engine::Declaration& d) override;
};

}  // namespace KovraEngine
