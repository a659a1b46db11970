#pragma once
#include "game/race/effects/Explosion.h"

namespace KovraEngine {

class BlackHawkMissile;
class Debris;
class ScriptedSequence;

// The end of a hunt: a rocket takes the helicopter down, and the race is won. An animation calls the steps.
class ChopperFinaleEvents : public engine::Component {
 public:
  engine::Ref<engine::Transform> chopper;          // none: the level's
  engine::Ref<engine::Transform> fireMissileFrom;  // none: from the ground beside it
  engine::Ref<BlackHawkMissile> missileTemplate;
  engine::Ref<Explosion> explosionTemplate;
  engine::Ref<Debris> wreck;           // template, may be none: what comes down
  engine::Ref<ScriptedSequence> shot;  // of its fall; may be none

  void holdChopper();  // where it is, for all to see
  void fireRocket();
  void chopperExplode();  // the race is won 3 s later
  void chopperWin();
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  engine::Ref<engine::Transform> Chopper();
  void KeepViewFree() const;
  void DropWreck(const engine::Transform& place);
  bool _didTriggerWin = false, _startWinTimer = false;
  float _winTimer = 0;  // s
};

}  // namespace KovraEngine
