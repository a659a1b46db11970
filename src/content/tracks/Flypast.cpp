// A helicopter that comes up out of the valley on the right, and fires at the slope on the left without doing any damage.
#include "content/race/HelicopterModel.h"
#include "content/tracks/Dressing.h"
#include "engine/animation/Animator.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "game/race/setpieces/BlackHawkAnimator.h"
#include "game/race/setpieces/BlackHawkMissile.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/TrackMarkers.h"
#include "game/race/track/TriggerActions.h"
#include "game/race/track/Triggers.h"

using KovraEngine::BlackHawkAnimator;

namespace content {

namespace {
class Flypast : Dressing {
 public:
  using Dressing::Dressing;
  Owned<SceneObject> Make();

 private:
  Ref<BlackHawkAnimator> AddArmedHelicopter(SceneObject& scene);
  void AddTargets(BlackHawkAnimator& helicopter);
};
}  // namespace

// Adds the helicopter in the valley, with a barrel in a pod below each wing.
Ref<BlackHawkAnimator> Flypast::AddArmedHelicopter(SceneObject& scene) {
  const Ref<SceneObject> object = SceneObject::Create("helicopter", &scene);
  object->Transform()->SetLocalPosition(piece.PositionAt(/*z=*/95, /*d=*/36, /*h=*/-17));
  const Helicopter model = AddHelicopter(*object, HelicopterPaint::Olive);
  const Ref<BlackHawkAnimator> helicopter = object->Add<BlackHawkAnimator>();
  helicopter->m_RotorMain = model.mainRotor;
  helicopter->m_RotorTail = model.tailRotor;
  helicopter->m_MissileTemplate = Resources::Load<KovraEngine::BlackHawkMissile>("Race/GunshipMissile");
  for (float podX : {-innerPodX, innerPodX}) {
    const Ref<SceneObject> barrel = SceneObject::Create("barrel", object);
    barrel->Transform()->SetLocalPosition(PodMuzzle(podX));
    helicopter->m_LaunchData.push_back({.Origin = barrel->Transform(), .duration = .9f});
  }
  return helicopter;
}

// Adds three targets on the slope.
void Flypast::AddTargets(BlackHawkAnimator& helicopter) {
  constexpr float onSlope = -18;  // m to the right of the road's middle
  for (float z : {148.f, 168.f, 188.f}) {
    const Ref<SceneObject> target = SceneObject::Create("target", root.get());
    target->Transform()->SetLocalPosition(piece.PositionAt(z, onSlope));
    target->Add<GroundAlign>();
    helicopter.m_MissileTargets.push_back(target->Transform());
  }
  AlignToGround();
}

// Adds an action that shows the helicopter and starts its flight. assets/animators/flypast.json moves it, and fires a missile at
// each target.
static Ref<TriggerRelay> AddStartOfFlight(SceneObject& scene, Ref<SceneObject> helicopter) {
  const Ref<Animator> flight = helicopter->Add<Animator>();
  flight->SetController("flypast");
  const Ref<TriggerSceneObjectActivation> activation = scene.Add<TriggerSceneObjectActivation>();
  activation->m_Items = {{helicopter}};
  const Ref<TriggerAnimatorBool> animation = scene.Add<TriggerAnimatorBool>();
  animation->m_Animator = flight;
  animation->m_ParamName = "passes";
  const Ref<TriggerRelay> relay = scene.Add<TriggerRelay>();
  relay->m_Triggerables = {activation, animation};
  return relay;
}

Owned<SceneObject> Flypast::Make() {
  const Ref<SceneObject> scene = SceneObject::Create("flypast", root.get());
  const Ref<BlackHawkAnimator> helicopter = AddArmedHelicopter(*scene);
  AddTargets(*helicopter);
  AddEvent(/*z=*/8)->triggerableTarget = AddStartOfFlight(*scene, helicopter->object);
  return std::move(root);
}
static const ResourceMaker flypasts("Track/Flypast/*", MakerOf(&Flypast::Make));

}  // namespace content
