// The intro that shows the rivals as they brake into their places on the grid, one after the other.
#include "content/effects/Effects.h"
#include "content/race/Intros.h"
#include "content/race/RaceCameras.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "game/race/cameras/VirtualCameraExtensions.h"
#include "game/race/cinematics/OpponentRevealCarProxy.h"
#include "game/race/cinematics/VehicleAnimationSwapper.h"
#include "game/race/effects/FxParticlesPath.h"
#include "game/race/session/intros/OpponentRevealSelector.h"

using namespace KovraEngine;
using namespace KovraEngine::Cinematics::OpponentReveal;
using engine::Ref, engine::SceneObject;

namespace content {
namespace {

// Smoke from the tyres of a braking car. The car's animation calls LeaveSmoke, which starts it.
class BrakingSmoke : public engine::Component {
 public:
  std::vector<Ref<FxParticlesPath>> trails;  // one for each tyre

  void LeaveSmoke() { secondsSinceBraking = 0; }

  void Declare(engine::Declaration& d) override {
    Component::Declare(d);
    FIELD(trails);
    CALL(LeaveSmoke);
  }

  void EachFrame() override {
    constexpr float lifetime = 3;  // s
    if (!secondsSinceBraking || *secondsSinceBraking > lifetime) return;
    for (const Ref<FxParticlesPath>& trail : trails) trail->AtControlTime(*secondsSinceBraking);
    *secondsSinceBraking += engine::Clock::delta;
  }

 private:
  std::optional<float> secondsSinceBraking;  // none: the car hasn't braked yet
};
REGISTER(BrakingSmoke);

void AddBrakingSmoke(SceneObject& car) {
  const Ref<BrakingSmoke> smoke = car.Add<BrakingSmoke>();
  for (float tyreX : {-.8f, .8f}) {
    const Ref<FxParticlesPath> trail = SceneObject::Create("trail", &car)->Add<FxParticlesPath>();
    const Ref<PointPath> path = trail->object->Add<PointPath>();
    path->points.Set({{tyreX, .15f, -1.2f}, {tyreX, .15f, -7}});  // from the rear tyre backwards
    trail->path = path;
    trail->particles = MakeEffect("tyreSmoke", trail->object)->object;
    trail->particles->Transform()->SetLocalEulerAngles({-90, 0, 0});
    trail->emission.emissionRate = 18;    // number of particles
    trail->emission.timeAlongPath = .4f;  // s from the first particle to the last one
    smoke->trails.push_back(trail);
  }
}

// Adds the object that stands for each rival in turn. Its animation lets the car roll in and brake.
Ref<OpponentRevealCarProxy> AddCarProxy(SceneObject& stage) {
  SceneObject& object = *SceneObject::Create("Proxy", &stage);
  object.SetActive(false);
  const Ref<VehicleAnimationSwapper> swapper = object.Add<VehicleAnimationSwapper>();
  swapper->carTransform = SceneObject::Create("Car", &object)->Transform();
  swapper->triggerAnimationOnAwake = false;
  const Ref<OpponentRevealCarProxy> proxy = object.Add<OpponentRevealCarProxy>();
  proxy->m_AnimationSwapper = swapper;
  AddBrakingSmoke(object);
  proxy->m_Animator = object.Add<engine::Animator>();
  proxy->m_Animator->SetController("rollIn");
  return proxy;
}

// Adds one variant of the intro. animation: moves the camera "Eye" and its target
Ref<OpponentRevealRaceIntro> AddReveal(SceneObject& parent, const char* name, const char* animation) {
  constexpr float length = 5;  // s
  const Ref<OpponentRevealRaceIntro> reveal = SceneObject::Create(name, &parent)->Add<OpponentRevealRaceIntro>();
  SceneObject& stage = *SceneObject::Create("Stage", reveal->object);
  stage.SetActive(false);
  AddNearShadows(stage);
  const Ref<engine::VirtualCamera> camera = AddAnimatedCamera(stage, "Eye", /*fieldOfView=*/44);
  camera->object->Get<VirtualCameraLens>()->referenceAspect = 1.4f;  // shows the whole row, also in upright pictures
  stage.Add<engine::Animator>()->SetController(animation);

  reveal->m_Root = &stage;
  reveal->m_AnimatedCarProxy = AddCarProxy(stage);
  reveal->m_Director = AddCameraTimeline(*reveal->object, {{camera}}, length);
  reveal->m_Director->SetWrap(engine::TimelineDirector::Wrap::Hold);  // shows the last picture until the next intro has its camera
  return reveal;
}

}  // namespace

Ref<RaceIntro> AddRevealIntro(SceneObject& parent) {
  const Ref<OpponentRevealSelector> selector = SceneObject::Create("Reveal", &parent)->Add<OpponentRevealSelector>();
  selector->m_WideIntro = AddReveal(parent, "WideReveal", "revealWide");
  selector->m_FrontIntro = AddReveal(parent, "FrontReveal", "revealFront");
  return selector;
}

}  // namespace content
