// Birds that sit beside a road and fly up as the player approaches.
#include "content/effects/Effects.h"
#include "content/tracks/Dressing.h"
#include "content/tracks/PieceNodes.h"
#include "engine/storage/Resources.h"
#include "game/race/effects/SDKTriggeredEmitter.h"

namespace content {

static const ResourceMaker flocks("Track/Birds/*", [](const std::string& path) {
  const std::string name = NameIn(path);
  Owned<SceneObject> flock = SceneObject::CreateTemplate(name);
  flock->Add<ParticleSystem>()->settings = EffectNamed(name).front();
  return flock;
});

void AddBirds(SceneObject& root, const Piece& piece) {
  const bool isByWater = piece.area == Area::Docks || piece.area == Area::River;
  if (!isByWater && piece.area != Area::Downtown) return;
  constexpr size_t noticed = 3;  // nodes ahead of the player
  const std::vector<TrackNode>& line = piece.line;
  const size_t gate = line.size() / 3, place = std::min(gate + noticed, line.size() - 1);
  if (gate >= place || line[place].inTunnel || line[place].other) return;
  const Ref<SceneObject> object = SceneObject::Create("birds", &root), seat = SceneObject::Create("seat", object);
  object->Transform()->SetLocalPosition(line[gate].position);
  object->Transform()->SetLocalRotation(LookRotation(line[gate].forward));
  const Vector3 aside = Normalized(Cross(Vector3Up, line[place].forward)) * (place % 2 ? 7.f : -7.f);
  seat->Transform()->SetPosition(line[place].position + aside + Vector3Up * .4f);
  seat->Transform()->SetRotation(LookRotation(Normalized(line[place].forward + Normalized(aside) * .3f + Vector3Up * .9f)));
  const Ref<SDKTriggeredEmitter> emitter = object->Add<SDKTriggeredEmitter>();
  emitter->emitTransform = seat->Transform();
  emitter->emitCount = 22;
  emitter->particleSystemTemplates = {Resources::Load<SceneObject>(isByWater ? "Track/Birds/gulls" : "Track/Birds/pigeons")};
}

}  // namespace content
