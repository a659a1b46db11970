// The template of the camera that follows the player's car.
#include "content/effects/Effects.h"
#include "core/Layers.h"
#include "engine/animation/Impulses.h"
#include "engine/core/Curve.h"
#include "engine/core/Static.h"
#include "engine/render/Camera.h"
#include "engine/storage/ResourceMaker.h"
#include "game/race/cameras/CameraRumble.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cameras/CarCameraAntiClipSolver.h"
#include "game/race/effects/ColorGradeCamera.h"
#include "game/race/effects/ExposureEffect.h"

namespace content {

// Returns the camera's movement after a landing: the camera sinks, and swings back.
static Ref<CameraSlamSettings> LandingSlam() {
  static Static<Owned<CameraSlamSettings>> landing;
  if (landing) return landing.get();
  landing.reset(new CameraSlamSettings);
  landing->duration = .8f;
  landing->damping = .9f;
  landing->maxAmplitude = 2;
  landing->maxPositionDeviation = 1.1f;
  // The weight begins at 0, so that the camera starts from the height to which the flight has lifted it.
  landing->weightOverTime = Curve::Lines({{0, 0}, {.22f, .6f}, {1, 0}});
  landing->positionOverTime = Curve::Lines({{0, 0}, {.12f, -1}, {.4f, .2f}, {1, 0}});
  landing->shake = ImpulseOf("jolt");
  return landing.get();
}

// Adds the camera that draws the race's picture.
static Ref<SceneObject> AddRenderingCamera(SceneObject& rig) {
  const Ref<SceneObject> camera = SceneObject::Create("Camera", &rig);
  camera->tag = "MainCamera";
  camera->Add<Camera>();
  camera->Add<VirtualCamera>();
  camera->Add<ImpulseListener>();
  camera->Add<CameraBrain>();
  camera->Add<ColorGradeCamera>()->weatherParticles = AddSplashes(*camera);
  camera->Add<ExposureEffect>();
  return camera;
}

// Sets from where the camera looks at the car, and how wide its view is. CarCamera::ViewModifier has the units.
static void SetChaseView(CarCamera& chase) {
  // The camera is highest at four fifths of the top speed, as cars have it in bends, to look into them over the roof. At top speed
  // it is nearer the road.
  chase._heightBySpeed = Curve::Lines({{0, .3f}, {.8f, 1.35f}, {1, 1.15f}});

  // A boost widens the view. These values reduce the widening and move the camera closer, so that neither the car nor its targets
  // look smaller.
  chase._landscapeDefaultModifiers = {.Height = -.6f, .Fov = -.15f};
  chase._landscapeBoostModifiers = {.Distance = -.27f, .Height = -.6f, .Fov = -.38f};

  // On upright screens, the usual values would show too much sky, and a bend would leave the picture as the player brakes for it.
  chase._portraitDefaultModifiers = {.Height = .5f, .Fov = .16f, .BrakeFov = 80};
  chase._portraitBoostModifiers = {.Distance = -.18f, .Height = .5f, .Fov = -.08f, .BrakeFov = 80};
}

static Owned<SceneObject> MakeChaseCamera(const std::string&) {
  Owned<SceneObject> rig = SceneObject::CreateTemplate("ChaseCamera");
  const Ref<SceneObject> camera = AddRenderingCamera(*rig);
  const Ref<CarCamera> chase = rig->Add<CarCamera>();
  chase->rumble = camera->Add<KovraEngine::CameraRumble>();
  chase->_cameraSlamSettings = LandingSlam();
  chase->shakeSource = ImpulseOf("jolt");  // for ShakeImpulse
  SetChaseView(*chase);

  // Walls and the ground mustn't hide the car's roof.
  constexpr Vector3 roof{0, 1.2f, 0};
  rig->Add<CarCameraAntiClipSolver>()->SetObstacles(LayerMasks::Default | LayerMasks::EngineWall | LayerMasks::EngineGround, roof);
  return rig;
}

static const ResourceMaker chaseCamera("Race/ChaseCamera", &MakeChaseCamera);

}  // namespace content
