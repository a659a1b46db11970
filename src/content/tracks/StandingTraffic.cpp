// Cars that stand at the roadside, and a lorry that blocks a lane.
#include "content/cars/Models.h"
#include "content/tracks/Dressing.h"
#include "content/tracks/PieceNodes.h"
#include "core/Layers.h"
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "engine/storage/Resources.h"
#include "race/track/TrackMarkers.h"
#include "race/traffic/CivilianCar.h"
#include "race/traffic/CivilianRoadBlock.h"
#include "race/traffic/TrafficNode.h"

using KovraEngine::CivilianCar, KovraEngine::CivilianRoadBlock, KovraEngine::ContextualTrackObject;

namespace content {

static Owned<SceneObject> MakeLorry(const std::string&) {
  constexpr Vector3 size{2.3f, 2.9f, 7};               // m
  const Brush box{0xE6E2D8}, stripe{0xD8402C}, cab{0x2F5D8C}, glass{0x1A2028}, dark{0x24262A}, lamp{0xFFA020, Surface::Glow};
  Owned<SceneObject> root = SceneObject::CreateTemplate("lorry");
  root->layer = Layers::EngineCivilian;
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder to(*mesh);
  to.Box({0, .45f, 0}, {1.7f, .25f, size.z}, dark);
  to.Box({0, .7f, -1}, {size.x, size.y - .7f, 5}, box);
  to.Box({0, 1.3f, -1}, {size.x + .03f, .35f, 5.03f}, stripe);
  to.Box({0, .5f, 2.65f}, {2.1f, 1.9f, 1.7f}, cab);
  to.Box({0, 1.5f, 2.7f}, {2.13f, .65f, 1.64f}, glass);
  for (float x : {-.95f, .95f}) {
    to.Box({x, .75f, -3.53f}, {.3f, .22f, .06f}, lamp);                // it warns of itself
    for (float z : {-2.4f, -1.4f, 2.5f}) to.Pipe({x - .14f, .46f, z}, {x + .14f, .46f, z}, .46f, 14, dark, true);
  }
  AddPiece(*root, "shape", std::move(mesh))->castsShadow = true;
  Ref<engine::BoxCollider> solid = root->Add<engine::BoxCollider>();
  solid->SetSize(size), solid->SetCenter({0, size.y / 2, 0});
  root->Add<engine::RigidBody>();
  root->Add<CivilianCar>()->m_Mass = .5f;              // it hardly flies
  return root;
}
static const ResourceMaker lorry("Track/Lorry", &MakeLorry);

namespace {
class StandingTraffic : Dressing {
 public:
  StandingTraffic(const DressingPath& path) : Dressing(path.piece, path.kind) {}
  Owned<SceneObject> Make();

 private:
  Ref<SceneObject> AddChoice(const char* name);
  void Park(SceneObject& choice, const std::string& kind, float z, float d);
  void AddParked(float side);
  void AddBreakdown();
};
}  // namespace

Ref<SceneObject> StandingTraffic::AddChoice(const char* name) {
  Ref<SceneObject> choice = SceneObject::Create(name, root.get());
  choice->SetActive(false);
  return choice;
}

void StandingTraffic::Park(SceneObject& choice, const std::string& kind, float z, float d) {
  Ref<SceneObject> car = Put(kind, z, d, .02f, d < 0 ? 180 : 0);
  car->SetParent(&choice);
  car->Get<CivilianCar>()->m_AlwaysStationary = true;
}

// Between what lies about on this piece and on the next.
void StandingTraffic::AddParked(float side) {
  static const char* const kinds[] = {"Hatch", "Saloon", "Pickup", "Van"};
  Ref<SceneObject> choice = AddChoice(side < 0 ? "parked on the left" : "parked on the right");
  for (float before : {12.f, 4.5f}) Park(*choice, std::string("Vehicle/Civilian/") + kinds[dice.Pick(4)], piece.exit.z - before, side * 7.3f);
}

void StandingTraffic::AddBreakdown() {
  const float z = piece.exit.z - 34;
  Ref<SceneObject> choice = AddChoice("breakdown");
  Park(*choice, "Track/Lorry", z, 4.4f);
  for (int i = 0; i < 6; ++i) Put("Track/Things/cone", z - 30 + 4 * float(i), 6.2f - .75f * float(i), .41f)->SetParent(choice);
  for (float d : {3.3f, 5.4f}) Put("Track/Things/barrier", z - 8, d, .59f)->SetParent(choice);
  Ref<SceneObject> block = SceneObject::Create("road block", choice);
  block->Transform()->SetLocalPosition(piece.Place(z - 12, 4));
  block->Add<CivilianRoadBlock>()->slowdownRadius = 45;
}

Owned<SceneObject> StandingTraffic::Make() {
  root->Add<RandomObjectSelector>();
  root->Add<ContextualTrackObject>()->disableInModes = int(ContextualTrackObject::GameMode::TutorialRace);
  AddChoice("nothing");
  AddParked(1);
  AddParked(-1);
  if (piece.shape == Shape::Straight || piece.shape == Shape::Dip) AddBreakdown();
  return std::move(root);
}

static const ResourceMaker standing("Track/StandingTraffic/*", [](const std::string& path) { return StandingTraffic(ReadDressingPath(path)).Make(); });

void AddStandingTraffic(SceneObject& root, const Piece& piece, const LaneNodes& lanes) {
  const bool isPublic = piece.area != Area::Bunker && piece.area != Area::Cave && piece.area != Area::Ice;
  if (!isPublic || piece.shape == Shape::Jump || piece.shape == Shape::Chicane || piece.shape == Shape::Tunnel) return;
  Ref<SceneObject> standing = engine::Resources::Load<SceneObject>("Track/StandingTraffic/" + root.name)->Copy(&root);
  for (auto& block : standing->All<CivilianRoadBlock>(engine::Reach::Below, true)) {
    const float z = block->object->Transform()->LocalPosition().z;
    for (auto& node : lanes)
      if (const float after = node->object->Transform()->LocalPosition().z - z; after > -20 && after <= 20) block->affectedNodes.push_back(node);
  }
}

}  // namespace content
