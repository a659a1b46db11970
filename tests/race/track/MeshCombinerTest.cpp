// Meshes that don't move are merged, so that fewer objects have to be drawn.
#include "core/Layers.h"
#include "core/motion/Movers.h"
#include "engine/physics/Collider.h"
#include "engine/render/Renderer.h"
#include "engine/render/Shapes.h"
#include "engine/storage/Resources.h"
#include "game/race/track/KvTrackObjectCombiner.h"
#include "game/race/track/TrackMarkers.h"
#include "game/race/track/TrackPiece.h"
#include "tests/World.h"

using namespace engine;
using namespace KovraEngine;

static Ref<SceneObject> AddBox(Ref<SceneObject> parent, float x) {  // x: m from the parent
  const Ref<SceneObject> box = SceneObject::Create("box", parent);
  box->Transform()->SetLocalPosition({x, 0, 0});
  box->Add<MeshRenderer>()->mesh = CubeMesh();
  return box;
}

TEST(MeshCombiner, MergesAllObjectsThatNoComponentControls) {
  const Owned<SceneObject> root = SceneObject::CreateTemplate("root");
  const Ref<SceneObject> first = AddBox(root.get(), 0);
  AddBox(root.get(), 2);
  AddBox(root.get(), 4)->Add<BoxCollider>();
  AddBox(first, 1);
  const Ref<SceneObject> controlled = AddBox(root.get(), 6);
  controlled->Add<Waypoint>();  // stands for any component that could move or hide it
  KvTrackObjectCombiner::CombineObjects(*root, /*vertexLimit=*/1000);
  const auto renderers = root->All<MeshRenderer>(Scope::Descendants, Inactive::Include);
  ASSERT_EQ(renderers.size(), 2u) << "expected the controlled box, and one mesh of the other four";
  const MeshRenderer& merged = renderers[0]->object == controlled ? *renderers[1] : *renderers[0];
  EXPECT_EQ(merged.mesh->triangles.size(), 4 * CubeMesh()->triangles.size());
  EXPECT_FLOAT_EQ(merged.mesh->bounds.extents.x, 2.5f);  // from -0.5 to 4.5 m
  const Ref<BoxCollider> collider = root->Get<BoxCollider>(Scope::Descendants, Inactive::Include);
  EXPECT_FLOAT_EQ(collider->object->Transform()->Position().x, 4);
}

TEST(MeshCombiner, MergesStaticMeshesOfATrackPiece) {
  const Ref<TrackPiece> piece = world::Make<TrackPiece>();
  const Ref<SceneObject> left = SceneObject::Create("left", piece->object);
  const Ref<SceneObject> right = SceneObject::Create("right", piece->object);
  AddBox(left, -3);
  AddBox(right, 3);
  AddBox(right, 9)->layer = Layers::EngineGround;  // only objects of the same layer are merged
  const Ref<SceneObject> moving = SceneObject::Create("moving", piece->object);
  AddBox(moving, 0)->Add<::MoveTowards>();
  piece->BuildStaticBatch();
  const auto renderers = piece->object->All<MeshRenderer>(Scope::Descendants);
  EXPECT_EQ(renderers.size(), 3u) << "expected the merged mesh, that of the other layer, and the moving one";
  const auto spansBothSides = [](const auto& renderer) {  // from -3.5 to 3.5 m
    return std::abs(renderer->WorldBounds().extents.x - 3.5f) < .01f;
  };
  EXPECT_TRUE(std::ranges::any_of(renderers, spansBothSides));
}

TEST(MeshCombiner, KeepsTheOriginalObjectsAsAResource) {
  const Ref<TrackPiece> piece = world::Make<TrackPiece>();
  const Ref<SceneObject> things = SceneObject::Create("things", piece->object);
  AddBox(things, 1);
  AddBox(things, 2);
  KvTrackObjectCombiner::Combine(*piece, /*qualityLow=*/things, /*qualityMedium=*/nullptr, /*qualityHigh=*/nullptr,
      /*DifficultyModifiers=*/{}, /*clearEmptyTransforms=*/true, /*vertexLimit=*/1000);
  EXPECT_EQ(things->Children().size(), 1u);
  ASSERT_EQ(piece->uncombinerPaths.size(), 1u);
  const Ref<SceneObject> original = Resources::Load<SceneObject>(piece->uncombinerPaths[0]);
  EXPECT_EQ(original->All<MeshRenderer>(Scope::Descendants, Inactive::Include).size(), 2u);
}
