/*
 * Hangs copies of templates on animated objects and destroys them again afterwards. parseAssets
 * stores each copy in its own link, which is how relinquish finds it. Both also handle live cars,
 * which are moved instead of copied: their old parent and world pose stay in the link until they
 * are put back.
 */
#include "game/race/cinematics/CinematicAssetLinker.h"
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/BlackHawkOld.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref, engine::SceneObject, engine::Transform;

namespace KovraEngine {

REGISTER(CinematicAssetLinker);

void CinematicAssetLinker::CALink::Declare(engine::Declaration& d) {
  OPTIONAL(caTransform);
  OPTIONAL(caTemplate);
  FIELD(localPositionOffset);
  FIELD(localRotationOffset);
  FIELD(scaleMultiplier);
}

void CinematicAssetLinker::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(instatiatorList);
  CALL(relinquish);

  // ---- not used by the game yet
  FIELD(liveObjectList);
}

static void AddCopy(CinematicAssetLinker::CALink& link) {
  link.instantiatedObject = link.caTemplate->object->Copy(link.caTransform->object);
  SceneObject& copy = *link.instantiatedObject;
  // These values replace the copy's own local pose and scale instead of adding to them: a
  // scaleMultiplier of 2 gives the local scale (2, 2, 2), whatever the template's scale is.
  copy.Transform()->SetLocalPosition(link.localPositionOffset);
  copy.Transform()->SetLocalEulerAngles(link.localRotationOffset);
  copy.Transform()->SetLocalScale(engine::Vector3(link.scaleMultiplier));

  // The copy is only a prop: it must neither drive nor attack.
  if (const Ref<DriftHandling> handling = copy.Get<DriftHandling>()) handling->SetEnabled(false);
  if (const Ref<BlackHawkOld> helicopter = copy.Get<BlackHawkOld>()) helicopter->SetEnabled(false);
}

// Lets the error message show which half of a link is missing, for example "door / null" for a
// link without a template.
static std::string NameOf(const Ref<engine::Transform>& transform) { return transform ? transform->object->name : "null"; }

void CinematicAssetLinker::parseAssets() {
  for (CALink& link : instatiatorList) {
    if (link.caTransform && link.caTemplate) AddCopy(link);
    else
      engine::LogError(
          "### error in Cinematic Asset Link: " + object->name + NameOf(link.caTransform) + " / " + NameOf(link.caTemplate));
  }
  MoveLiveObjects();  // not used by the game yet
}

void CinematicAssetLinker::relinquish() {
  for (CALink& link : instatiatorList)
    if (link.instantiatedObject) link.instantiatedObject->Destroy();
  ReturnLiveObjects();  // not used by the game yet
}

// ---- not used by the game yet: cars of the race that take part in the animation

void CinematicAssetLinker::LiveObjectLink::Declare(engine::Declaration& d) {
  FIELD(caTransform);
  FIELD(objectRef);
}

static Ref<SceneObject> LiveObject(const std::string& name) {
  Ref<DriftCar> car;
  if (name == "player") car = GameEngine::PlayerCar();
  else if (name == "opponent") car = GameEngine::Instance()->CarManager()->GetRivalCarNonAlloc(0);
  return car ? car->object : nullptr;
}

void CinematicAssetLinker::MoveLiveObjects() {
  for (LiveObjectLink& link : liveObjectList) {
    link.target = LiveObject(link.objectRef);
    // Any other name, or a car that isn't there, leaves target null. ReturnLiveObjects then skips
    // the link, for which no parent or pose was saved.
    if (!link.target) continue;
    Transform& transform = *link.target->Transform();
    link.originalParent = link.target->Parent();
    link.originalPosition = transform.Position();
    link.originalRotation = transform.Rotation();
    link.target->SetParent(link.caTransform->object);
    transform.SetLocalPosition(engine::Vector3One);  // the car's place is 1 m from its new parent on each axis
    transform.SetLocalRotation({1, 0, 0, 0});
  }
}

void CinematicAssetLinker::ReturnLiveObjects() {
  for (LiveObjectLink& link : liveObjectList) {
    if (!link.target) continue;
    // The parent comes first and the saved world pose last, so that the car ends up where it was,
    // even if its old parent has moved meanwhile.
    link.target->SetParent(link.originalParent);
    link.target->Transform()->SetPositionAndRotation(link.originalPosition, link.originalRotation);
    link.target = nullptr;
  }
}

}  // namespace KovraEngine
