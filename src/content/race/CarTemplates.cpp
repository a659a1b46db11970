// Templates of the player's car and its rivals.
#include "content/effects/Effects.h"
#include "core/Layers.h"
#include "engine/core/Static.h"
#include "engine/physics/PhysicMaterial.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "game/audio/PlayerCarAudio.h"
#include "game/race/effects/GhostFade.h"
#include "game/race/effects/SpeedJetstream.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/opponents/TakedownOpponentLogic.h"
#include "game/race/replays/GhostDriver.h"
#include "game/race/takedowns/TakedownOpponentData.h"
#include "game/vehicle/physics/CarBodyDynamics.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "game/vehicle/physics/HandlingTuning.h"
#include "game/vehicle/physics/PlayerCarInput.h"

using engine::Owned, engine::PhysicMaterial, engine::Ref, engine::SceneObject;

namespace content {

// Makes a material for the bodywork of cars, which decides how they slide along walls. The grip of the tyres doesn't depend on it.
static Owned<PhysicMaterial> MakeBodywork(float friction, engine::Combine frictionCombine) {
  Owned<PhysicMaterial> material(new PhysicMaterial);
  material->staticFriction = friction;
  material->dynamicFriction = friction;
  material->frictionCombine = frictionCombine;
  return material;
}

static Ref<PhysicMaterial> BodyworkOfDrivingCars() {
  static engine::Static<Owned<PhysicMaterial>> material;
  if (!material) material = MakeBodywork(.25f, engine::Combine::Minimum);
  return material.get();
}

static Ref<PhysicMaterial> BodyworkOfWrecks() {
  static engine::Static<Owned<PhysicMaterial>> material;
  if (!material) material = MakeBodywork(.5f, engine::Combine::Average);
  return material.get();
}

static Owned<SceneObject> MakeCarTemplate(const char* name, int layer, const KovraEngine::HandlingTuning& tuning) {
  Owned<SceneObject> car = SceneObject::CreateTemplate(name);
  car->layer = layer;
  const Ref<KovraEngine::DriftHandling> handling = car->Add<KovraEngine::DriftHandling>();
  handling->tuning = tuning;
  handling->pMaterial = BodyworkOfDrivingCars();
  handling->crashedPhysicsMaterial = BodyworkOfWrecks();
  car->Add<KovraEngine::GhostDriver>();
  return car;
}

// Adds the car itself, with its lights and the marks that it leaves on the road.
static Ref<KovraEngine::DriftCar> AddDriftCar(SceneObject& object) {
  const Ref<KovraEngine::DriftCar> car = object.Add<KovraEngine::DriftCar>();
  car->brakeLightTemplate = engine::Resources::Load<SceneObject>("Race/BrakeLight");
  car->SkidLineTemplate = engine::Resources::Load<SceneObject>("Race/SkidLine");
  car->surfaceSprayTemplate = engine::Resources::Load<SceneObject>("Race/SurfaceSpray");
  AddCarLamps(object);
  return car;
}

static Owned<SceneObject> MakePlayerCarTemplate() {
  Owned<SceneObject> car = MakeCarTemplate("PlayerCar", Layers::EnginePlayer, KovraEngine::HandlingOfPlayer());
  car->Add<KovraAudio::PlayerCarAudio>();
  car->Add<KovraEngine::PlayerCarInput>();  // before the AI, since a car's first input is the one that usually drives
  const Ref<KovraEngine::AISteering> navigator = car->Add<KovraEngine::AISteering>();
  car->Add<KovraEngine::PlayerCarBodyDynamics>();
  AddDriftCar(*car)->auxInput = navigator;  // steers while the game controls the car, for example after the finish
  car->Add<KovraEngine::Effects::SpeedJetstream>()->m_HitBoxScale = engine::Vector3One;  // the car gets no second, larger hit box
  return car;
}

static Owned<SceneObject> MakeRivalCarTemplate() {
  Owned<SceneObject> car = MakeCarTemplate("RivalCar", Layers::EngineRivalCar, KovraEngine::HandlingOfRival());
  car->Add<KovraAudio::OpponentCarAudio>();
  car->Add<KovraEngine::AISteering>();
  car->Add<KovraEngine::AICarBodyDynamics>();
  car->Add<KovraEngine::TakedownOpponentData>()->TargetType = TakedownTargetType::Standard;
  car->Add<KovraEngine::TakedownOpponentLogic>()->overshootStrength = 1.5f;  // an overtaken target soon gets ahead again
  car->Add<KovraEngine::GhostFade>();
  AddDriftCar(*car);
  return car;
}

static const engine::ResourceMaker playerCar("Race/PlayerCar", [](const std::string&) { return MakePlayerCarTemplate(); });
static const engine::ResourceMaker rivalCar("Race/RivalCar", [](const std::string&) { return MakeRivalCarTemplate(); });

}  // namespace content
