// Templates of the player's car and its rivals, and of the camera that follows the player.
#include <map>
#include "content/effects/Effects.h"
#include "core/Layers.h"
#include "engine/animation/Impulses.h"
#include "engine/core/Curve.h"
#include "engine/core/Static.h"
#include "engine/physics/PhysicMaterial.h"
#include "engine/render/Camera.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "game/audio/PlayerCarAudio.h"
#include "game/race/cameras/CameraRumble.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cameras/CarCameraAntiClipSolver.h"
#include "game/race/effects/ColorGradeCamera.h"
#include "game/race/effects/ExposureEffect.h"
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

using engine::Curve, engine::Owned, engine::PhysicMaterial, engine::Ref, engine::SceneObject;

namespace content {

// The condition of a car's bodywork, which decides how it slides along walls. All cars in the same condition share a material.
enum class Condition { Driving, Wrecked };
static Ref<PhysicMaterial> Bodywork(Condition condition) {
  static engine::Static<std::map<Condition, Owned<PhysicMaterial>>> materials;
  Owned<PhysicMaterial>& material = materials[condition];
  if (material) return material.get();
  const bool isWrecked = condition == Condition::Wrecked;
  material.reset(new PhysicMaterial);
  // Friction against walls only; the handling model does the grip.
  material->staticFriction = isWrecked ? .5f : .25f;
  material->dynamicFriction = material->staticFriction;
  material->frictionCombine = isWrecked ? engine::Combine::Average : engine::Combine::Minimum;
  return material.get();
}

static Owned<SceneObject> MakeCarTemplate(const char* name, int layer, const KovraEngine::HandlingTuning& tuning) {
  Owned<SceneObject> car = SceneObject::CreateTemplate(name);
  car->layer = layer;
  const Ref<KovraEngine::DriftHandling> handling = car->Add<KovraEngine::DriftHandling>();
  handling->tuning = tuning;
  handling->pMaterial = Bodywork(Condition::Driving);
  handling->crashedPhysicsMaterial = Bodywork(Condition::Wrecked);
  car->Add<KovraEngine::GhostDriver>();
  return car;
}

// Adds DriftCar. This comes last, since DriftCar looks for the other components.
static Ref<KovraEngine::DriftCar> AddCar(SceneObject& object) {
  Ref<KovraEngine::DriftCar> car = object.Add<KovraEngine::DriftCar>();
  car->brakeLightTemplate = engine::Resources::Load<SceneObject>("Race/BrakeLight");
  car->SkidLineTemplate = engine::Resources::Load<SceneObject>("Race/SkidLine");
  car->surfaceSprayTemplate = engine::Resources::Load<SceneObject>("Race/SurfaceSpray");
  AddCarLamps(object);
  return car;
}

static Owned<SceneObject> MakePlayerCarTemplate() {
  Owned<SceneObject> car = MakeCarTemplate("PlayerCar", Layers::EnginePlayer, KovraEngine::HandlingOfPlayer());
  car->Add<KovraAudio::PlayerCarAudio>();
  car->Add<KovraEngine::PlayerCarInput>();
  // Steers while the game controls the car, as in films.
  Ref<KovraEngine::AISteering> navigator = car->Add<KovraEngine::AISteering>();
  car->Add<KovraEngine::PlayerCarBodyDynamics>();
  AddCar(*car)->auxInput = navigator;
  // The air stream around the car is only visual: a scale of 1 gives the car no larger hit box.
  car->Add<KovraEngine::Effects::SpeedJetstream>()->m_HitBoxScale = engine::Vector3One;
  return car;
}

static Owned<SceneObject> MakeRivalCarTemplate() {
  Owned<SceneObject> car = MakeCarTemplate("RivalCar", Layers::EngineRivalCar, KovraEngine::HandlingOfRival());
  car->Add<KovraAudio::OpponentCarAudio>();
  car->Add<KovraEngine::AISteering>();
  car->Add<KovraEngine::AICarBodyDynamics>();
  car->Add<KovraEngine::TakedownOpponentData>()->TargetType = TakedownTargetType::Standard;
  car->Add<KovraEngine::TakedownOpponentLogic>()->overshootStrength = 1.5f;  // a target that was passed soon comes back
  car->Add<KovraEngine::GhostFade>();
  AddCar(*car);
  return car;
}

// Returns the camera's movement after a landing: the camera sinks, and swings back.
static Ref<CameraSlamSettings> LandingSlam() {
  static engine::Static<Owned<CameraSlamSettings>> landing;
  if (landing) return landing.get();
  landing.reset(new CameraSlamSettings);
  landing->duration = .8f;  // s
  landing->damping = .9f;
  landing->maxAmplitude = 2;             // strength of a landing that moves the camera by the full distance
  landing->maxPositionDeviation = 1.1f;  // m
  // The weight begins at 0, so that the camera starts from the height to which the flight has lifted it.
  landing->weightOverTime = Curve::Lines({{0, 0}, {.22f, .6f}, {1, 0}});
  landing->positionOverTime = Curve::Lines({{0, 0}, {.12f, -1}, {.4f, .2f}, {1, 0}});
  landing->shake = ImpulseOf("jolt");
  return landing.get();
}

static Owned<SceneObject> MakeChaseCameraTemplate() {
  Owned<SceneObject> rig = SceneObject::CreateTemplate("ChaseCamera");
  Ref<SceneObject> camera = SceneObject::Create("Camera", rig.get());
  camera->tag = "MainCamera";
  camera->Add<engine::Camera>();
  camera->Add<engine::VirtualCamera>();
  camera->Add<engine::ImpulseListener>();
  camera->Add<engine::CameraBrain>();
  camera->Add<ColorGradeCamera>()->weatherParticles = AddSplashes(*camera);
  camera->Add<ExposureEffect>();
  Ref<CarCamera> chase = rig->Add<CarCamera>();
  chase->rumble = camera->Add<KovraEngine::CameraRumble>();
  chase->_cameraSlamSettings = LandingSlam();
  chase->shakeSource = ImpulseOf("jolt");  // for all other shakes

  // The camera is highest at four fifths of the top speed, as cars have it in bends, to look into them over the roof. At top speed
  // it is nearer the road.
  chase->_heightBySpeed = Curve::Lines({{0, .3f}, {.8f, 1.35f}, {1, 1.15f}});
  // Distance and Fov are relative changes of the usual values; Height is in m, and BrakeFov in degrees. CarCamera widens the view
  // during a boost. These values reduce the widening and move the camera closer, so that neither the car nor its targets look
  // smaller.
  chase->_landscapeDefaultModifiers = {.Height = -.6f, .Fov = -.15f};
  chase->_landscapeBoostModifiers = {.Distance = -.27f, .Height = -.6f, .Fov = -.38f};
  // On upright screens, the usual values would show too much sky, and a bend would leave the picture as the player brakes for it.
  chase->_portraitDefaultModifiers = {.Height = .5f, .Fov = .16f, .BrakeFov = 80};
  chase->_portraitBoostModifiers = {.Distance = -.18f, .Height = .5f, .Fov = -.08f, .BrakeFov = 80};

  Ref<CarCameraAntiClipSolver> solver = rig->Add<CarCameraAntiClipSolver>();
  // Nothing may stand between the camera and the car's roof.
  solver->SetObstacles(LayerMasks::Default | LayerMasks::EngineWall | LayerMasks::EngineGround, {0, 1.2f, 0});
  return rig;
}

static const engine::ResourceMaker playerCar("Race/PlayerCar", [](const std::string&) { return MakePlayerCarTemplate(); });
static const engine::ResourceMaker rivalCar("Race/RivalCar", [](const std::string&) { return MakeRivalCarTemplate(); });
static const engine::ResourceMaker chaseCamera("Race/ChaseCamera", [](const std::string&) { return MakeChaseCameraTemplate(); });

}  // namespace content
