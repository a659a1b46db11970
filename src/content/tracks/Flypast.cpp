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
  Ref<BlackHawkAnimator> AddPilot(SceneObject& scene);
  void AddTargets(BlackHawkAnimator& pilot);
  void AddTrigger(SceneObject& scene, const Ref<BlackHawkAnimator>& pilot);
};
}  // namespace

// Adds the helicopter with the component that fires its missiles.
Ref<BlackHawkAnimator> Flypast::AddPilot(SceneObject& scene) {
  const Vector3 inValley = piece.PositionAt(/*z=*/95, /*d=*/36, /*h=*/-17);
  const Ref<SceneObject> helicopter = SceneObject::Create("helicopter", &scene);
  helicopter->Transform()->SetLocalPosition(inValley);
  const Helicopter model = AddHelicopter(*helicopter, HelicopterPaint::Olive);
  const Ref<BlackHawkAnimator> pilot = helicopter->Add<BlackHawkAnimator>();
  pilot->m_RotorMain = model.mainRotor;
  pilot->m_RotorTail = model.tailRotor;
  pilot->m_MissileTemplate = Resources::Load<KovraEngine::BlackHawkMissile>("Race/GunshipMissile");
  for (float podX : {-innerPodX, innerPodX}) {
    const Ref<SceneObject> barrel = SceneObject::Create("barrel", helicopter);
    barrel->Transform()->SetLocalPosition(PodMuzzle(podX));
    pilot->m_LaunchData.push_back({barrel->Transform(), /*duration=*/.9f});  // s of a missile's flight
  }
  return pilot;
}

void Flypast::AddTargets(BlackHawkAnimator& pilot) {
  constexpr float onSlope = -18;  // m to the right of the road's middle
  for (float z : {148.f, 168.f, 188.f}) {
    const Ref<SceneObject> target = SceneObject::Create("target", root.get());
    target->Transform()->SetLocalPosition(piece.PositionAt(z, onSlope));
    target->Add<GroundAlign>();
    pilot.m_MissileTargets.push_back(target->Transform());
  }
  AlignToGround();  // moves the targets onto the slope
}

// Shows the helicopter and starts its flight as soon as the player is on this piece. assets/animators/flypast.json moves it, and
// fires a missile at each target.
void Flypast::AddTrigger(SceneObject& scene, const Ref<BlackHawkAnimator>& pilot) {
  const Ref<Animator> flight = pilot->object->Add<Animator>();
  flight->SetController("flypast");
  const Ref<TriggerSceneObjectActivation> activation = scene.Add<TriggerSceneObjectActivation>();
  activation->m_Items = {{pilot->object}};
  const Ref<TriggerAnimatorBool> animation = scene.Add<TriggerAnimatorBool>();
  animation->m_Animator = flight;
  animation->m_ParamName = "passes";
  const Ref<TriggerRelay> relay = scene.Add<TriggerRelay>();
  relay->m_Triggerables = {activation, animation};
  AddEvent(/*z=*/8)->triggerableTarget = relay;
}

Owned<SceneObject> Flypast::Make() {
  const Ref<SceneObject> scene = SceneObject::Create("flypast", root.get());
  const Ref<BlackHawkAnimator> pilot = AddPilot(*scene);
  AddTargets(*pilot);
  AddTrigger(*scene, pilot);
  return std::move(root);
}
static const ResourceMaker flypasts("Track/Flypast/*", MakerOf(&Flypast::Make));

}  // namespace content
