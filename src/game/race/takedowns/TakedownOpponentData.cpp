#include "game/race/takedowns/TakedownOpponentData.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/gameplay/EndlessTakedown.h"
#include "game/race/cinematics/ScriptedSequence.h"

namespace KovraEngine {

REGISTER(TakedownOpponentData);

void TakedownOpponentData::Declare(engine::Declaration& d) {
  Component::Declare(d);
  OPTIONAL(TakedownSequenceOverride);
  FIELD(TargetType);

  // ---- not used by the game yet
  FIELD(PointsMultiplier);
  FIELD(PointsBonus);
}

// Fury mode, also called "rampage", has the same rules in all races, so these settings always come from the row "Default".
float TakedownOpponentData::GetRampageMultiplier() const {
  const DEndlessTakedown& settings = *Data_Gameplay::EndlessTakedown().Default();
  switch (TargetType) {
    case TakedownTargetType::Special: return settings.rampageMultiplierSpecialTarget;
    case TakedownTargetType::Boss: return settings.rampageMultiplierBossTarget;
    default: return settings.rampageMultiplierStandardTarget;
  }
}

}  // namespace KovraEngine
