#include "content/tracks/Dressing.h"
#include "core/Layers.h"
#include "core/TextHash.h"
#include "engine/physics/Collider.h"
#include "engine/storage/Resources.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/KvTrackObjectCombiner.h"
#include "game/race/track/TrackMarkers.h"

namespace content {

// Returns "crowd" for "Track/crowd/trackPiece_LA_RVR_bendLeft_B".
static std::string KindIn(const std::string& path) {
  const size_t begin = path.find('/') + 1;
  return path.substr(begin, path.rfind('/') - begin);
}

Dressing::Dressing(const std::string& path)
    : pieceName(BaseName(path)),
      piece(LoadPiece(pieceName)),
      root(SceneObject::CreateTemplate(KindIn(path))),
      dice(int32_t(TextHash(pieceName) + TextHash(root->name))) {}

Ref<SceneObject> Dressing::Put(const std::string& resource, const Place& place) {
  const Ref<SceneObject> placed = Resources::Load<SceneObject>(resource)->Copy(root.get());
  placed->Transform()->SetLocalPosition(piece.PositionBeside(place.z, place.d, place.h));
  placed->Transform()->SetLocalEulerAngles({0, piece.Yaw(place.z) * Rad2Deg + place.turn, 0});
  return placed;
}

void Dressing::AlignToGround() {
  for (const Ref<GroundAlign>& align : root->All<GroundAlign>(Scope::Descendants, Inactive::Include)) {
    Transform& transform = *align->object->Transform();
    const std::optional<GroundPoint> ground = GroundAt(pieceName, transform.Position());
    if (!ground) continue;
    transform.SetPosition(ground->position + Vector3(0, align->yPaddingOnGroundPin, 0));
    if (align->adoptGroundNormal) {
      const Vector3 up = Lerp(Vector3Up, ground->normal, align->groundNormalPercentage);
      const Vector3 angles = align->grondNormalOffset;  // degrees
      transform.SetRotation(FromToRotation(Vector3Up, up) * Euler(angles.x, angles.y, angles.z) * transform.Rotation());
    }
    if (!align->liveSnap) align->Destroy();
  }
}

// MeshCombineParent and CombinableObject only mark what to merge, so they are removed.
void Dressing::MergeMarkedMeshes() {
  for (const Ref<MeshCombineParent>& mark : root->All<MeshCombineParent>(Scope::Descendants, Inactive::Include)) {
    SceneObject& parent = *mark->object;
    mark->Destroy();
    for (const Ref<KovraEngine::CombinableObject>& part :
        parent.All<KovraEngine::CombinableObject>(Scope::Descendants, Inactive::Include))
      part->Destroy();
    constexpr int maxVertices = std::numeric_limits<int>::max();  // a single mesh
    KvTrackObjectCombiner::CombineObjects(parent, maxVertices);
  }
}

float Dressing::PickOuterSide(float z) {
  constexpr float minTurn = .1f;         // radians
  const float randomSide = dice.Side();  // always drawn, so that later random numbers don't depend on the bend
  const float turn = piece.Yaw(z) - piece.Yaw(0);
  if (std::abs(turn) < minTurn) return randomSide;
  return turn > 0 ? -1 : 1;  // a bend to the right carries cars to the left
}

Ref<engine::BoxCollider> AddTriggerAcross(SceneObject& parent, const char* name, Vector3 position, float length) {
  constexpr float width = 34;               // m; wider than any road with its verges
  constexpr float height = 14, middle = 4;  // m; middle: above the road
  Ref<SceneObject> gate = SceneObject::Create(name, &parent);
  gate->layer = Layers::EngineTrigger;
  gate->Transform()->SetLocalPosition(position + Vector3(0, middle, 0));
  Ref<engine::BoxCollider> box = gate->Add<engine::BoxCollider>();
  box->SetSize({width, height, length});
  box->SetTrigger(true);
  return box;
}

Ref<engine::BoxCollider> Dressing::AddGate(const char* name, float z, float length) {
  const Ref<engine::BoxCollider> gate = AddTriggerAcross(*root, name, piece.PositionAt(z, 0), length);
  gate->object->Transform()->SetLocalEulerAngles({0, piece.Yaw(z) * Rad2Deg, 0});
  return gate;
}

Ref<GenericEventNode> Dressing::AddEvent(float z) { return AddPlayerEvent(*AddGate("event", z, /*length=*/5)->object); }

Ref<GenericEventNode> AddPlayerEvent(SceneObject& trigger) {
  const Ref<GenericEventNode> node = trigger.Add<GenericEventNode>();
  node->nodeType = NODE_TYPE::eventTrigger;
  node->nodeID = NODE_ID::NONE;  // together with the next line: the event happens in all stories
  node->disableWhenMatchingStoryID = true;
  node->TriggerOnAnyCar = false;
  node->triggerOnce = true;
  return node;
}

}  // namespace content
