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

// ---- objects beside the road

Ref<SceneObject> Dressing::Put(const std::string& resource, const Place& place) {
  const Ref<SceneObject> placed = Resources::Load<SceneObject>(resource)->Copy(root.get());
  placed->Transform()->SetLocalPosition(piece.PositionBeside(place.z, place.d, place.h));
  placed->Transform()->SetLocalEulerAngles({0, piece.Yaw(place.z) * Rad2Deg + place.turn, 0});
  return placed;
}

float Dressing::PickOuterSide(float z) {
  constexpr float minTurn = .1f;         // radians
  const float randomSide = dice.Side();  // always drawn, so that later random numbers don't depend on the bend
  const float turn = piece.Yaw(z) - piece.Yaw(0);
  if (std::abs(turn) < minTurn) return randomSide;
  return turn > 0 ? -1 : 1;  // a bend to the right carries cars to the left
}

// ---- loose things

static std::string PathOfThing(const std::string& thing) { return "Track/Things/" + thing; }

static Vector3 SizeOfThing(const std::string& thing) {
  return Resources::Load<SceneObject>(PathOfThing(thing))->Get<engine::BoxCollider>()->Size();
}

void Dressing::PutThing(const std::string& thing, const Place& place) {
  constexpr float clearance = .04f;  // m; the thing starts slightly above the ground, and settles
  Place middle = place;              // templates of loose things have their origin in the middle
  middle.h = SizeOfThing(thing).y * .5f + place.h + clearance;
  Put(PathOfThing(thing), middle);
}

void Dressing::Pile(const std::string& thing, float z, float side, const PileSize& pile) {
  constexpr float offset = 6.6f;                // m from the road's middle, on the outer lane
  constexpr float gap = .05f, gapAbove = .02f;  // m between things
  const Vector3 size = SizeOfThing(thing);
  const int rows = std::min(pile.height, pile.width);  // each row has one thing less than the row below
  for (int row = 0; row < rows; ++row)
    for (int i = 0; i < pile.width - row; ++i) {
      const float column = float(i) + .5f * float(row);  // each row is shifted by half a thing
      PutThing(thing,
          {.z = z + column * (size.z + gap),
              .d = side * offset,
              .h = float(row) * (size.y + gapAbove),
              .turn = dice.Between(-6, 6)});
    }
}

// ---- triggers

Ref<engine::BoxCollider> AddTriggerAcross(SceneObject& parent, const char* name, Vector3 position, float length) {
  constexpr float width = 34;               // m; wider than any road with its verges
  constexpr float height = 14, middle = 4;  // m; middle: above the road
  const Ref<SceneObject> gate = SceneObject::Create(name, &parent);
  gate->layer = Layers::EngineTrigger;
  gate->Transform()->SetLocalPosition(position + Vector3(0, middle, 0));
  const Ref<engine::BoxCollider> box = gate->Add<engine::BoxCollider>();
  box->SetSize({width, height, length});
  box->SetTrigger(true);
  return box;
}

Ref<GenericEventNode> AddPlayerEvent(SceneObject& trigger) {
  const Ref<GenericEventNode> node = trigger.Add<GenericEventNode>();
  node->nodeType = NODE_TYPE::eventTrigger;
  node->nodeID = NODE_ID::NONE;  // together with the next line: the event happens in all stories
  node->disableWhenMatchingStoryID = true;
  node->TriggerOnAnyCar = false;
  node->triggerOnce = true;
  return node;
}

Ref<engine::BoxCollider> Dressing::AddGate(const char* name, float z, float length) {
  const Ref<engine::BoxCollider> gate = AddTriggerAcross(*root, name, piece.PositionAt(z, 0), length);
  gate->object->Transform()->SetLocalEulerAngles({0, piece.Yaw(z) * Rad2Deg, 0});
  return gate;
}

Ref<GenericEventNode> Dressing::AddEvent(float z) { return AddPlayerEvent(*AddGate("event", z, /*length=*/5)->object); }

// ---- steps that change the objects added so far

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

void Dressing::MergeMarkedMeshes() {
  for (const Ref<MeshCombineParent>& mark : root->All<MeshCombineParent>(Scope::Descendants, Inactive::Include)) {
    SceneObject& parent = *mark->object;
    mark->Destroy();  // objects with a MeshCombineParent, and their children, wouldn't be merged
    KvTrackObjectCombiner::CombineObjects(parent);
  }
}

}  // namespace content
