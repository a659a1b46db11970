// A second helicopter, which comes up out of the valley and fires at the slope. It does no damage.
#include "content/cars/Models.h"
#include "content/race/Helicopters.h"
#include "content/tracks/Dressing.h"
#include "engine/animation/Animator.h"
#include "engine/storage/Resources.h"
#include "game/race/setpieces/BlackHawkAnimator.h"
#include "game/race/setpieces/BlackHawkMissile.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/TrackMarkers.h"
#include "game/race/track/TriggerActions.h"
#include "game/race/track/Triggers.h"

namespace content {

namespace {
struct Flypast : Dressing {
  using Dressing::Dressing;
  Owned<SceneObject> Make();
};
}  // namespace

Owned<SceneObject> Flypast::Make() {
  const Ref<SceneObject> scene = SceneObject::Create("flypast", root.get()), craft = SceneObject::Create("helicopter", scene);
  craft->Transform()->SetLocalPosition(piece.PositionAt(95, 36, -17));
  const Helicopter helicopter = AddHelicopter(*craft, 0x5A6248);
  const Ref<KovraEngine::BlackHawkAnimator> pilot = craft->Add<KovraEngine::BlackHawkAnimator>();
  pilot->m_RotorMain = helicopter.mainRotor;
  pilot->m_RotorTail = helicopter.tailRotor;
  pilot->m_MissileTemplate = Resources::Load<KovraEngine::BlackHawkMissile>("Race/GunshipMissile");
  for (float side : {-1.75f, 1.75f}) {
    const Ref<SceneObject> barrel = SceneObject::Create("barrel", craft);
    barrel->Transform()->SetLocalPosition({side, -.55f, 1.4f});
    pilot->m_LaunchData.push_back({barrel->Transform(), /*duration=*/.9f});
  }
  for (float z : {148.f, 168.f, 188.f}) {
    const Ref<SceneObject> target = SceneObject::Create("target", root.get());
    target->Transform()->SetLocalPosition(piece.PositionAt(z, -18));
    target->Add<GroundAlign>();
    pilot->m_MissileTargets.push_back(target->Transform());
  }
  AlignToGround();
  const Ref<Animator> flight = craft->Add<Animator>();
  flight->SetController("flypast");
  const Ref<TriggerSceneObjectActivation> activation = scene->Add<TriggerSceneObjectActivation>();
  activation->m_Items = {{craft}};
  const Ref<TriggerAnimatorBool> animation = scene->Add<TriggerAnimatorBool>();
  animation->m_Animator = flight;
  animation->m_ParamName = "passes";
  const Ref<TriggerRelay> relay = scene->Add<TriggerRelay>();
  relay->m_Triggerables = {activation, animation};
  AddEvent(8)->triggerableTarget = relay;
  return std::move(root);
}
static const ResourceMaker flypasts("Track/Flypast/*", MakerOf(&Flypast::Make));

}  // namespace content
