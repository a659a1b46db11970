#pragma once
#include "game/race/effects/Explosion.h"

namespace KovraEngine {

class BlackHawkMissile;
class Debris;
class ScriptedSequence;

// The end of a helicopter hunt: a rocket shoots the helicopter down, and the player wins the race. An animation calls the steps.
class ChopperFinaleEvents : public engine::Component {
 public:
  engine::Ref<BlackHawkMissile> missileTemplate;
  engine::Ref<Explosion> explosionTemplate;  // null: the usual explosion
  engine::Ref<Debris> wreck;                 // template of what falls down; may be null
  engine::Ref<ScriptedSequence> shot;        // scene that shows the fall; may be null

  // The steps, as assets/animators/chopperFinale.json calls them.
  void holdChopper();  // stops the helicopter ahead of the player, and starts the scene `shot`
  void fireRocket();
  void chopperExplode();  // destroys the helicopter, and calls chopperWin 3 s later
  void chopperWin();      // the player wins the race, unless it is already won
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

  // ---- not used by levels yet
  engine::Ref<engine::Transform> chopper;          // null: the level's helicopter
  engine::Ref<engine::Transform> fireMissileFrom;  // null: from below the helicopter

 private:
  engine::Ref<engine::Transform> FindHelicopter();  // `chopper`, or else the level's helicopter; null if there is none
  void ClearView() const;
  void DropWreck(const engine::Transform& helicopter);

  bool _startWinTimer = false;  // true from the explosion on, while _winTimer runs
  float _winTimer = 0;          // time in s since the explosion
  bool _didTriggerWin = false;
};

}  // namespace KovraEngine
