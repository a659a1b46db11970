// Birds that sit beside a road and fly up as the player approaches.
#include "content/effects/Effects.h"
#include "content/tracks/Dressing.h"
#include "content/tracks/PieceNodes.h"
#include "engine/storage/Resources.h"
#include "game/race/effects/SDKTriggeredEmitter.h"

namespace content {

static const ResourceMaker flocks("Track/Birds/*", [](const std::string& path) {
  const std::string name = BaseName(path);
  Owned<SceneObject> flock = SceneObject::CreateTemplate(name);
  flock->Add<ParticleSystem>()->settings = EffectNamed(name).front();
  return flock;
});

void AddBirds(SceneObject& root, const Piece& piece) {
  const bool isByWater = piece.area == Area::Docks || piece.area == Area::River;
  if (!isByWater && piece.area != Area::Downtown) return;
  constexpr size_t lookAhead = 3;  // nodes ahead of the player
  const std::vector<TrackNode>& line = piece.drivingLine;
  const size_t gate = line.size() / 3, perch = std::min(gate + lookAhead, line.size() - 1);
  if (gate >= perch || line[perch].inTunnel || line[perch].isOnBranch) return;
  const Ref<SceneObject> object = SceneObject::Create("birds", &root), seat = SceneObject::Create("seat", object);
  object->Transform()->SetLocalPosition(line[gate].position);
  object->Transform()->SetLocalRotation(LookRotation(line[gate].forward));
  const Vector3 sideways = Normalized(Cross(Vector3Up, line[perch].forward)) * (perch % 2 ? 7.f : -7.f);
  seat->Transform()->SetPosition(line[perch].position + sideways + Vector3Up * .4f);
  seat->Transform()->SetRotation(LookRotation(Normalized(line[perch].forward + Normalized(sideways) * .3f + Vector3Up * .9f)));
  const Ref<SDKTriggeredEmitter> emitter = object->Add<SDKTriggeredEmitter>();
  emitter->emitTransform = seat->Transform();
  emitter->emitCount = 22;
  emitter->particleSystemTemplates = {Resources::Load<SceneObject>(isByWater ? "Track/Birds/gulls" : "Track/Birds/pigeons")};
}

}  // namespace content
