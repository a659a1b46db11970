// Birds that sit beside a road and fly up as the player approaches.
#include "content/effects/Effects.h"
#include "content/tracks/Dressing.h"
#include "content/tracks/PieceTemplateParts.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "game/race/effects/SDKTriggeredEmitter.h"

namespace content {

static const ResourceMaker flocks("Track/Birds/*", [](const std::string& path) {
  const std::string name = BaseName(path);
  Owned<SceneObject> flock = SceneObject::CreateTemplate(name);
  flock->Add<ParticleSystem>()->settings = EffectNamed(name).front();  // an effect is a list of layers; birds are a single one
  return flock;
});

void AddBirds(SceneObject& root, const Piece& piece) {
  const bool isByWater = piece.area == Area::Docks || piece.area == Area::River;
  if (!isByWater && piece.area != Area::Downtown) return;
  constexpr size_t lookAhead = 3;  // nodes, of 20 m each, between the player and the birds when they fly up
  const std::vector<TrackNode>& line = piece.drivingLine;
  const size_t triggerIndex = line.size() / 3, perchIndex = std::min(triggerIndex + lookAhead, line.size() - 1);
  const TrackNode &triggerNode = line[triggerIndex], &perch = line[perchIndex];
  if (triggerIndex >= perchIndex || perch.inTunnel || perch.isOnBranch) return;
  const Ref<SceneObject> trigger = SceneObject::Create("birds", &root), seat = SceneObject::Create("seat", trigger);
  trigger->Transform()->SetLocalPosition(triggerNode.position);
  trigger->Transform()->SetLocalRotation(LookRotation(triggerNode.forward));

  constexpr float distance = 7, height = .4f;  // distance from the driving line, and height above the road, in m
  const float side = perchIndex % 2 ? 1.f : -1.f;
  const Vector3 fromLine = Normalized(Cross(Vector3Up, perch.forward)) * (side * distance);
  const Vector3 flight = perch.forward + Normalized(fromLine) * .3f + Vector3Up * .9f;  // steeply up, and away from the road
  seat->Transform()->SetPosition(perch.position + fromLine + Vector3Up * height);
  seat->Transform()->SetRotation(LookRotation(Normalized(flight)));
  const Ref<SDKTriggeredEmitter> emitter = trigger->Add<SDKTriggeredEmitter>();
  emitter->emitTransform = seat->Transform();
  emitter->emitCount = 22;
  emitter->particleSystemTemplates = {Resources::Load<SceneObject>(isByWater ? "Track/Birds/gulls" : "Track/Birds/pigeons")};
}

}  // namespace content
