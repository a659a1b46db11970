#include "game/race/session/UpdateOrder.h"
#include "core/Timers.h"
#include "engine/sound/AudioHost.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/effects/FxLightFlare.h"
#include "game/race/opponents/RaceOpponentLogic.h"
#include "game/race/opponents/TakedownOpponentLogic.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/tutorials/TutorialTankerTakedown.h"
#include "game/race/setpieces/TankCannonTurretWarning.h"
#include "game/vehicle/assembly/VehicleReflection.h"
#include "game/vehicle/physics/CarCollisionResolver.h"
#include "game/vehicle/physics/CarInput.h"
#include "game/vehicle/physics/CarStabiliser.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

void SetUpdateOrder() {
  using namespace KovraEngine;
  using engine::SetOrder;
  // Arguments: order in a frame, order in a physics step (0 if left out). Lower values come first. The order also applies to
  // subclasses; all other classes have 0.
  SetOrder<Timers>(-100, -100);
  SetOrder<GameEngine>(-90, -90);
  SetOrder<CarInput>(-80);           // before the cars, which read it
  SetOrder<DriftCar>(-70);           // before the AI, which reads the progress of the cars
  SetOrder<RaceOpponentLogic>(-60);  // before the handling, which applies the decisions of the AI
  SetOrder<TakedownOpponentLogic>(-60);
  SetOrder<CarStabiliser>(-50, -60);
  SetOrder<Tutorials::TutorialTankerTakedown>(0, -55);  // sets a truck's speed before the truck's grip is calculated
  SetOrder<DriftHandling>(-50, -50);
  SetOrder<CarCollisionResolver>(-40, -40);
  SetOrder<FxBase>(20);     // shows values that the cars have set
  SetOrder<CarCamera>(50);  // follows cars that have moved
  // The following classes update in AfterFrame:
  SetOrder<FxLightFlare>(60);                 // faces the camera
  SetOrder<UI::TankCannonTurretWarning>(60);  // the countdown stays above its tank on the screen
  SetOrder<Vehicles::VehicleReflection>(70);  // mirrors the car in its final pose
  SetOrder<engine::AudioHost>(100);           // listens from the camera's position
}
