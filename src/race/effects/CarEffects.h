#pragma once
#include "engine/core/Declaration.h"
#include "engine/core/NotBuilt.h"
#include "engine/core/Transform.h"

// Effects that stand on a car.

// Shows a crash, until it is cleared.
class IFxCar {
 public:
  virtual void TriggerCrash() = 0;
  virtual void Clear() = 0;
 protected:
  ~IFxCar() = default;
};

// A lamp's glare.
class FxLightFlare : public engine::Component {
 public:
  bool isFrontLight = false;
  bool isGameLight = false;                            // for races; the others are for the garage
  float intensity = 1, intensityMultiplier = 1;
  void Declare(engine::Declaration& d) override {
    Component::Declare(d);
    FIELD(isFrontLight);
    FIELD(isGameLight);
  }
};

enum class FxNitroStrength { None, Low, Mid, High };

class FxExhaust : public engine::Component, public IFxCar {
 public:
  void SetNitroAngleOffset(float degrees, bool leftSide) {             // of the flame
    object->Transform()->SetLocalEulerAngles({-180, leftSide ? degrees : -degrees, 0});
  }
  void TriggerCrash() override { StopNitro(); }
  void Clear() override {}
  void PlayNitro(FxNitroStrength) { engine::NotBuilt("FxExhaust::PlayNitro"); }
  void StopNitro() { engine::NotBuilt("FxExhaust::StopNitro"); }
};

class FxSmokeTyre : public engine::Component {
 public:
  float EmissionRateMultiplier = 1;
  int WheelIndex = 0;                                  // front left, front right, rear left, rear right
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
