// The road of a track piece's template: its visible meshes and its colliders.
#include "content/tracks/PieceTemplateParts.h"
#include "content/tracks/Signs.h"
#include "core/Layers.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicMaterial.h"
#include "engine/render/Renderer.h"
#include "game/race/cameras/SceneryOutline.h"
#include "game/race/track/EdgeGuide.h"
#include "game/race/track/KillZone.h"
#include "game/vehicle/physics/GroundSurfaceSampler.h"

using engine::BoxCollider, engine::MeshCollider, engine::PhysicMaterial;
using Kovra::RoadSurfaceType, KovraEngine::EdgeGuide, KovraEngine::GroundSurfaceSampler;

namespace content {

// ---- visible meshes

// Returns the material of roads. Its shader makes them look wet in the rain.
static Ref<Material> RoadMaterial() {
  static engine::Static<Owned<Material>> material;
  if (!material) material = Material::Create("Kovra/VF_Shadows_Dual_Spec");
  return material.get();
}

static Ref<MeshRenderer> AddVisibleMesh(SceneObject& parent, const char* name, int layer, Mesh* mesh) {
  const Ref<SceneObject> part = SceneObject::Create(name, &parent);
  part->layer = layer;
  const Ref<MeshRenderer> renderer = part->Add<MeshRenderer>();
  renderer->mesh = mesh;
  renderer->castsShadow = layer != Layers::EngineGround;
  return renderer;
}

// Returns the road's renderer.
static Ref<Renderer> AddVisibleMeshes(SceneObject& track, const Piece& piece) {
  ShowSigns();  // the scenery's shader needs their texture
  const Ref<Renderer> road = AddVisibleMesh(track, "road", Layers::EngineGround, piece.road.get());
  road->SetSharedMaterial(RoadMaterial());
  AddVisibleMesh(track, "land", Layers::Default, piece.land.get());
  AddVisibleMesh(track, "scenery", Layers::Default, piece.scenery.get());
  track.Add<SceneryOutline>()->mesh = piece.occluder.get();
  if (!piece.shadowCaster->shadow->triangles.empty()) AddVisibleMesh(track, "shade", Layers::Default, piece.shadowCaster.get());
  return road;
}

// ---- colliders

static Ref<MeshCollider> AddCollider(SceneObject& parent, const char* name, int layer, Mesh* mesh) {
  const Ref<SceneObject> part = SceneObject::Create(name, &parent);
  part->layer = layer;
  const Ref<MeshCollider> collider = part->Add<MeshCollider>();
  collider->SetMesh(mesh);
  return collider;
}

Ref<BoxCollider> AddBox(SceneObject& parent, const char* name, int layer, const SolidBox& box) {
  const Ref<SceneObject> part = SceneObject::Create(name, &parent);
  part->layer = layer;
  part->Transform()->SetLocalPosition(box.center);
  part->Transform()->SetLocalEulerAngles({0, box.yaw * Rad2Deg, 0});
  const Ref<BoxCollider> collider = part->Add<BoxCollider>();
  collider->SetSize(box.size);
  return collider;
}

// Returns the material of walls. It has more friction than cars have, so that sliding along a wall is never an advantage.
static Ref<PhysicMaterial> WallMaterial() {
  static engine::Static<Owned<PhysicMaterial>> material;
  if (!material) {
    material.reset(new PhysicMaterial);
    material->staticFriction = .6f;
    material->dynamicFriction = .6f;
    material->frictionCombine = engine::Combine::Maximum;
  }
  return material.get();
}

// Adds the walls, and the land and the roof beyond them.
static void AddBoundaries(SceneObject& track, const Piece& piece) {
  AddCollider(track, "walls", Layers::EngineWall, piece.walls.get())->SetMaterial(WallMaterial());
  if (!piece.aboveWalls->triangles.empty())
    AddCollider(track, "above the walls", Layers::EngineInvisibleWall, piece.aboveWalls.get());
  if (!piece.outside->triangles.empty())
    AddCollider(track, "outside", Layers::IgnoreRaycasts, piece.outside.get())->object->Add<KovraEngine::LandBeyond>();
  if (!piece.roof->triangles.empty()) AddCollider(track, "roof", Layers::Default, piece.roof.get());
}

// Adds a trigger that leads cars past the edge of an island or of a large ramp. The trigger lies in front of the edge, where cars
// approach it.
static Ref<EdgeGuide> AddEdgeGuide(SceneObject& track, const SolidBox& edge) {
  const Ref<BoxCollider> trigger = AddBox(track, "edge", Layers::EngineTrigger, edge);
  trigger->SetCenter({0, 0, -edge.size.z / 2});
  trigger->SetTrigger(true);
  return trigger->object->Add<EdgeGuide>();
}

static void AddObstacles(SceneObject& track, const Piece& piece) {
  for (const SolidBox& box : piece.boxes) AddBox(track, "prop", Layers::EngineWall, box);
  for (const SolidBox& box : piece.sightBlockers) AddBox(track, "screen", Layers::EngineAIWall, box);
  for (const SolidBox& nose : piece.noses) AddEdgeGuide(track, nose);
  for (const SolidBox& rail : piece.rails) AddEdgeGuide(track, rail)->isRail = true;
}

// Adds the road's collider for one kind of surface.
static void AddGround(SceneObject& track, RoadSurfaceType surface, Area area, Mesh* mesh) {
  using enum KovraEngine::GroundSurfaceSamplerType;
  const Ref<MeshCollider> ground = AddCollider(track, "ground", Layers::EngineGround, mesh);
  ground->SetMaterial(GroundMaterial(surface));

  const bool isWater = surface == RoadSurfaceType::Water;
  const bool isSlippery = isWater || area == Area::Ice;
  if (!isSlippery) return;
  const Ref<GroundSurfaceSampler> sampler = ground->object->Add<GroundSurfaceSampler>();
  sampler->SurfaceType = isWater ? WATER : SNOW;
  sampler->IsNotInSyncWithMeshRenderer = true;  // SurfaceType applies to the whole mesh
}

Ref<Renderer> AddRoad(SceneObject& root, const PieceModel& model) {
  SceneObject& track = *SceneObject::Create("track", &root);
  const Ref<Renderer> road = AddVisibleMeshes(track, model.piece);
  AddBoundaries(track, model.piece);
  AddObstacles(track, model.piece);
  for (const auto& [surface, mesh] : model.ground) AddGround(track, surface, model.piece.area, mesh.get());
  return road;
}

}  // namespace content
