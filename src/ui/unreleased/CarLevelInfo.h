#pragma once
#include "engine/interface/Graphics.h"
#include "game/data/cars/DCar.h"
#include "toolkit/framework/Transition.h"

class KovraButton;
class ProgressBar;
class UserCarData;
namespace KovraEngine::Vehicles {
class Vehicle;
}

// Not used by the game yet. A plate that floats over a car: its level and the cards for the next one; for a hero car, its bonus for
// other cars.
class CarLevelInfo : public engine::RectPart {
 public:
  using VehicleRef = engine::Ref<KovraEngine::Vehicles::Vehicle>;
  void SetLevelInfo(engine::Shared<UserCarData> userCarData, VehicleRef anchor);  // no-op for null
  void SetHeroCarInfo(Row<DCar> car, VehicleRef anchor);                          // whether or not the player owns the car
  void SetVisible(bool visible, Transition transition);

  void AfterFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<KovraButton> levelInfoContainer;  // pressed to upgrade
  engine::Ref<engine::TextLabel> levelNumberLabel;
  // ---- the bonus of a hero car ("buff")
  engine::Ref<engine::TextLabel> txtBuffDescription;
  engine::Ref<engine::TextLabel> txtBuffIncrease;
  engine::Ref<engine::TextLabel> txtBuffCategory;

  engine::Ref<engine::SceneObject> progressContainer;
  engine::Ref<engine::SceneObject> maxLevel;
  engine::Ref<engine::SceneObject> tapToUpgradeLabel;
  engine::Ref<engine::SceneObject> heroCarInfoContainer;
  engine::Ref<ProgressBar> progressBar;
  engine::Ref<engine::Image> arrow;
  VehicleRef vehicle;   // the car over which it floats
  bool isShown = true;  // false as soon as it begins to fade out
};
