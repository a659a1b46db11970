#include "game/race/opponents/DriverForm.h"
#include "game/profile/Storage.h"
#include "game/race/opponents/RivalTuning.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"

static constexpr const char* key = "prog_driverForm";
static constexpr float inFirstCar = .89f, inBetterCars = 1.02f;  // whoever hasn't raced yet

float DriverForm::Usual() {
  if (Storage::Has(key)) return Storage::Get(key, inFirstCar);
  const engine::Ref<KovraEngine::DriftCar> car = GameEngine::PlayerCar();
  return engine::Lerp(inBetterCars, inFirstCar, car ? KovraEngine::Beginner(car->PI()) : 1);
}
void DriverForm::Remember(float pace, float counts) { Storage::Set(key, Usual() + counts * (pace - Usual())); }
