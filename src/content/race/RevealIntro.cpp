// The intro that shows the rivals as they brake into their places on the grid, one after the other.
#include "content/effects/Effects.h"
#include "content/race/RaceCameras.h"
#include "content/race/RaceTemplates.h"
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
  std::vector<Ref<FxParticlesPath>> trails;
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
  for (float side : {-.8f, .8f}) {
    const Ref<FxParticlesPath> trail = SceneObject::Create("trail", &car)->Add<FxParticlesPath>();
    const Ref<PointPath> path = trail->object->Add<PointPath>();
    path->points.Set({{side, .15f, -1.2f}, {side, .15f, -7}});
    trail->path = path;
    trail->particles = MakeEffect("tyreSmoke", trail->object)->object;
    trail->particles->Transform()->SetLocalEulerAngles({-90, 0, 0});
    trail->emission.emissionRate = 18;
    trail->emission.timeAlongPath = .4f;
    smoke->trails.push_back(trail);
  }
}

// Adds one variant of the intro. The animation of its stage moves the camera "Eye". Each rival in turn takes the place of "Proxy",
// whose animation lets the car roll in and brake.
Ref<OpponentRevealRaceIntro> AddReveal(SceneObject& parent, const char* name, const char* animation) {
  constexpr float length = 5;  // s
  Ref<OpponentRevealRaceIntro> reveal = SceneObject::Create(name, &parent)->Add<OpponentRevealRaceIntro>();
  SceneObject& stage = *SceneObject::Create("Stage", reveal->object);
  stage.SetActive(false);
  AddNearShadows(stage);
  const Ref<engine::VirtualCamera> camera = AddVirtualCamera(stage, "Eye", {.fieldOfView = 44});
  camera->object->Get<VirtualCameraLens>()->wide = 1.4f;  // shows the whole row, also in upright pictures
  stage.Add<engine::Animator>()->SetController(animation);

  SceneObject& proxy = *SceneObject::Create("Proxy", &stage);
  proxy.SetActive(false);
  Ref<VehicleAnimationSwapper> rig = proxy.Add<VehicleAnimationSwapper>();
  rig->carTransform = SceneObject::Create("Car", &proxy)->Transform();
  rig->triggerAnimationOnAwake = false;
  Ref<OpponentRevealCarProxy> car = proxy.Add<OpponentRevealCarProxy>();
  car->m_AnimationSwapper = rig;
  AddBrakingSmoke(proxy);
  car->m_Animator = proxy.Add<engine::Animator>();
  car->m_Animator->SetController("rollIn");

  reveal->m_Director = AddCameraTimeline(*reveal->object, {{camera}}, length);
  reveal->m_Director->SetWrap(engine::TimelineDirector::Wrap::Hold);  // shows the last picture until the next intro has its camera
  reveal->m_Root = &stage;
  reveal->m_AnimatedCarProxy = car;
  return reveal;
}

}  // namespace

Ref<RaceIntro> AddRevealIntro(SceneObject& parent) {
  Ref<OpponentRevealSelector> selector = SceneObject::Create("Reveal", &parent)->Add<OpponentRevealSelector>();
  selector->m_WideIntro = AddReveal(parent, "WideReveal", "revealWide");
  selector->m_FrontIntro = AddReveal(parent, "FrontReveal", "revealFront");
  return selector;
}

}  // namespace content
