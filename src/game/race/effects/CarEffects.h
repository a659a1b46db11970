#pragma once
// Includes all effects that belong to a car, for code that assembles cars.
#include "game/race/effects/FxDamage.h"
#include "game/race/effects/FxDoor.h"
#include "game/race/effects/FxExhaust.h"
#include "game/race/effects/FxJetstream.h"
#include "game/race/effects/FxLightFlare.h"
#include "game/race/effects/FxSmokeTyre.h"
#include "game/race/effects/FxSpark.h"
#include "game/race/effects/FxSparkBursts.h"
#include "game/race/effects/SkidLine.h"
