// Birds that sit beside a road and fly up as the player approaches.
#include "content/effects/Effects.h"
#include "content/tracks/Dressing.h"
#include "content/tracks/PieceTemplateParts.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "game/race/effects/SDKTriggeredEmitter.h"

namespace content {

// Makes the particles of a flock: "gulls" or "pigeons".
static const ResourceMaker flocks("Track/Birds/*", [](const std::string& path) {
  const std::string name = BaseName(path);
  Owned<SceneObject> flock = SceneObject::CreateTemplate(name);
  flock->Add<ParticleSystem>()->settings = EffectNamed(name).front();  // an effect is a list of layers; birds are a single one
  return flock;
});

// Returns the path of the flock that lives in an area, or null.
static const char* FlockOf(Area area) {
  switch (area) {
    case Area::Docks:
    case Area::River: return "Track/Birds/gulls";
    case Area::Downtown: return "Track/Birds/pigeons";
    default: return nullptr;
  }
}

// Adds an object beside the road, from which the birds fly up. node: nearest node of the driving line; side: 1 right, -1 left
static Ref<Transform> AddPerch(SceneObject& parent, const TrackNode& node, float side) {
  constexpr float distance = 7, height = .4f;  // distance from the driving line, and height above the road, in m
  const Vector3 fromLine = Normalized(Cross(Vector3Up, node.forward)) * (side * distance);
  const Vector3 flight = node.forward + Normalized(fromLine) * .3f + Vector3Up * .9f;  // steeply up, and away from the road
  const Ref<Transform> perch = SceneObject::Create("perch", &parent)->Transform();
  perch->SetPosition(node.position + fromLine + Vector3Up * height);
  perch->SetRotation(LookRotation(Normalized(flight)));
  return perch;
}

void AddBirds(SceneObject& root, const Piece& piece) {
  const char* const flock = FlockOf(piece.area);
  if (!flock) return;
  // The birds fly up when the player passes the trigger, a third of the way along the piece.
  constexpr size_t lookAhead = 3;  // nodes, of 20 m each, from there to the birds
  const std::vector<TrackNode>& line = piece.drivingLine;
  const size_t triggerIndex = line.size() / 3, perchIndex = triggerIndex + lookAhead;
  if (perchIndex >= line.size() || line[perchIndex].inTunnel || line[perchIndex].isOnBranch) return;

  const Ref<SceneObject> trigger = SceneObject::Create("birds", &root);
  trigger->Transform()->SetLocalPosition(line[triggerIndex].position);
  trigger->Transform()->SetLocalRotation(LookRotation(line[triggerIndex].forward));

  const Ref<SDKTriggeredEmitter> emitter = trigger->Add<SDKTriggeredEmitter>();
  const float side = perchIndex % 2 ? 1.f : -1.f;
  emitter->emitTransform = AddPerch(*trigger, line[perchIndex], side);
  emitter->emitCount = 22;
  emitter->particleSystemTemplates = {Resources::Load<SceneObject>(flock)};
}

}  // namespace content
