#pragma once
#include "engine/core/NotBuilt.h"
#include "engine/core/Transform.h"

// Effects that stand on a car.

enum class FxNitroStrength { None, Low, Mid, High };

class FxExhaust : public engine::Component {
 public:
  void PlayNitro(FxNitroStrength) { engine::NotBuilt("FxExhaust::PlayNitro"); }
  void StopNitro() { engine::NotBuilt("FxExhaust::StopNitro"); }
};

class FxSmokeTyre : public engine::Component {
 public:
  float EmissionRateMultiplier = 1;
  void SetAmount(float, float) { engine::NotBuilt("FxSmokeTyre::SetAmount"); }
};

class FxSpark : public engine::Component {
 public:
  bool IsWallKnock = false;
  void SetAmount(engine::Vector3, float, float) { engine::NotBuilt("FxSpark::SetAmount"); }
};
class FxLandingSpark : public engine::Component {
 public:
  void Emit(float) { engine::NotBuilt("FxLandingSpark::Emit"); }
};
class FxCrashingSpark : public engine::Component {
 public:
  void Emit() { engine::NotBuilt("FxCrashingSpark::Emit"); }
};
class FxDamageSmoke : public engine::Component {
 public:
  void EmitSmoke(int, int, float) { engine::NotBuilt("FxDamageSmoke::EmitSmoke"); }
};

// A mark that a tyre leaves.
class SkidLine : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> parentCar;
  void addPoint(engine::Vector3) { engine::NotBuilt("SkidLine::addPoint"); }
};
