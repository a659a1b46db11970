#pragma once
// All effects that stand on a car, for those who put it together.
#include "race/effects/FxDamage.h"
#include "race/effects/FxDoor.h"
#include "race/effects/FxExhaust.h"
#include "race/effects/FxJetstream.h"
#include "race/effects/FxLightFlare.h"
#include "race/effects/FxSmokeTyre.h"
#include "race/effects/FxSpark.h"
#include "race/effects/SkidLine.h"
