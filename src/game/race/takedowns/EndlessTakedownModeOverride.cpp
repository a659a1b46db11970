/*
 * Registers the component and declares its mode, which starts as the sheet's default row.
 */
#include "game/race/takedowns/EndlessTakedownModeOverride.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

REGISTER(EndlessTakedownModeOverride);

void EndlessTakedownModeOverride::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_Mode);
}
