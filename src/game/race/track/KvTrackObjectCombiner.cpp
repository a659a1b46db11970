#include "game/race/track/KvTrackObjectCombiner.h"
#include "core/DzTools.h"
#include "core/extensions/SceneExtensions.h"
#include "engine/physics/Collider.h"
#include "engine/render/Camera.h"
#include "engine/render/DrawnMesh.h"
#include "engine/render/Light.h"
#include "engine/render/Renderer.h"
#include "engine/render/Shader.h"
#include "game/race/track/TrackMarkers.h"

using engine::Mesh, engine::MeshRenderer, engine::Owned, engine::Ref, engine::SceneObject;

namespace {

// Owns a merged mesh. Destroyed together with the object that shows it.
struct CombinedMesh : engine::Component {
  Owned<Mesh> mesh;
};

// Objects can be merged if all of this is the same.
struct DrawnAs {
  Ref<engine::Material> material;
  bool castsShadow;
  bool receivesShadow;
  bool isGround;
  int layer;
  bool operator==(const DrawnAs&) const = default;

  std::string ShaderName() const { return material && material->GetShader() ? material->GetShader()->name : "Surface"; }
};

struct MeshGroup {
  DrawnAs drawnAs;
  std::vector<Ref<SceneObject>> members;
};

using MeshGroups = std::vector<MeshGroup>;

}  // namespace

// ---- selection

// Returns true if a component may move or change the object during a race. The components that are listed here don't.
static bool IsScripted(SceneObject& object) {
  return std::ranges::any_of(object.Components(), [](const auto& component) {
    const engine::Component* candidate = component.get();
    return !dynamic_cast<const engine::Transform*>(candidate) && !dynamic_cast<const MeshRenderer*>(candidate) &&
        !dynamic_cast<const engine::Collider*>(candidate) && !dynamic_cast<const engine::Camera*>(candidate) &&
        !dynamic_cast<const engine::Light*>(candidate);
  });
}

// Returns true if the object has a mesh with a single material and fewer vertices than the limit, and they are still in memory.
static bool CanBeMerged(SceneObject& object, int vertexLimit) {
  const Ref<MeshRenderer> renderer = object.Get<MeshRenderer>();
  if (!renderer || !renderer->mesh || renderer->materials.size() > 1) return false;
  const int vertexCount = int(renderer->mesh->vertices.size());
  return vertexCount > 0 && vertexCount < vertexLimit;
}

static void AddToGroup(SceneObject& object, MeshGroups& groups) {
  const MeshRenderer& renderer = *object.Get<MeshRenderer>();
  const DrawnAs drawnAs{
      .material = renderer.SharedMaterial(),
      .castsShadow = renderer.castsShadow,
      .receivesShadow = renderer.receivesShadow,
      .isGround = renderer.mesh->isGround,
      .layer = object.layer,
  };
  auto group = std::ranges::find(groups, drawnAs, &MeshGroup::drawnAs);
  if (group == groups.end()) group = groups.insert(group, {.drawnAs = drawnAs, .members = {}});
  group->members.push_back(&object);
}

// Collects the objects that can be merged. Scripted and inactive objects, and large meshes, move directly below the root, so that
// they don't depend on objects that are about to be merged and destroyed.
static void CollectObjectsRecursive(SceneObject& object, SceneObject& root, int vertexLimit, MeshGroups& groups) {
  const bool isRoot = &object == &root;
  const auto keepSeparate = [&] {
    if (!isRoot) object.SetParent(&root);
  };
  const bool isInactive = !isRoot && !object.IsSwitchedOn();
  if (IsScripted(object) || isInactive) return keepSeparate();  // also keeps all objects below this object separate

  const Ref<MeshRenderer> renderer = object.Get<MeshRenderer>();
  if (renderer && renderer->materials.size() > 1) {
    engine::LogError("### MeshCombiner skipped an object with two or more materials, not sure what to do with these yet (name: " +
        object.name + ")");
  } else if (CanBeMerged(object, vertexLimit)) {
    AddToGroup(object, groups);
  } else if (renderer) {
    keepSeparate();
  }
  for (const Ref<SceneObject>& child : SceneObjectExtensions::ChildrenOf(object))
    CollectObjectsRecursive(*child, root, vertexLimit, groups);
}

// ---- merging

static void CopyCollider(SceneObject& member, SceneObject& combined) {
  const Ref<engine::Collider> collider = member.Get<engine::Collider>();
  if (!collider) return;
  const engine::Transform& transform = *member.Transform();
  const Ref<SceneObject> copy = SceneObject::Create(engine::ClassName(typeid(*collider)) + "_" + member.name, &combined);
  copy->layer = member.layer;
  copy->Transform()->SetPositionAndRotation(transform.Position(), transform.Rotation());
  copy->Transform()->SetLocalScale(transform.LocalScale());
  DzTools::CopyComponent(collider, copy);
  if (member.Get<InvisWall>()) copy->Add<InvisWall>();
}

static void CombineGroup(const MeshGroup& group, SceneObject& root) {
  const std::string shaderName = group.drawnAs.ShaderName();
  const Ref<SceneObject> combined = SceneObject::Create(shaderName + "_combinedObjects", &root);
  combined->layer = group.drawnAs.layer;

  Owned<Mesh> combinedMesh(new Mesh);
  combinedMesh->isGround = group.drawnAs.isGround;
  const engine::Matrix4 toCombined = glm::inverse(combined->Transform()->LocalToWorld());
  for (const Ref<SceneObject>& member : group.members) {
    engine::Append(*combinedMesh, *member->Get<MeshRenderer>()->mesh, toCombined * member->Transform()->LocalToWorld());
    CopyCollider(*member, *combined);
  }
  combinedMesh->Changed();
  engine::AddLodsLater(*combinedMesh);

  const Ref<MeshRenderer> renderer = combined->Add<MeshRenderer>();
  renderer->materials = group.members.front()->Get<MeshRenderer>()->materials;
  const bool isTransparent = shaderName.find("_Cutout") != shaderName.npos || shaderName.find("_Transparent") != shaderName.npos;
  renderer->castsShadow = group.drawnAs.castsShadow && !isTransparent;  // transparent surfaces would cast solid shadows
  renderer->receivesShadow = group.drawnAs.receivesShadow || isTransparent;

  const Ref<CombinedMesh> meshOwner = combined->Add<CombinedMesh>();
  meshOwner->mesh = std::move(combinedMesh);
  renderer->mesh = meshOwner->mesh.get();
}

// Removes a merged object. Its remaining children, which weren't merged, move up to its parent.
static void RemoveKeepingChildren(SceneObject& member) {
  for (const Ref<SceneObject>& child : SceneObjectExtensions::ChildrenOf(member)) child->SetParent(member.Parent());
  member.Destroy();
}

static void CombineGroups(SceneObject& root, const MeshGroups& groups) {
  for (const MeshGroup& group : groups) {
    if (group.members.size() < 2) continue;
    CombineGroup(group, root);
    for (const Ref<SceneObject>& member : group.members) {
      const bool isRoot = member.Get() == &root;  // the root stays, as the parent of the merged objects
      if (isRoot) member->Get<MeshRenderer>()->Destroy();
      else RemoveKeepingChildren(*member);
    }
  }
}

void KvTrackObjectCombiner::CombineObjects(SceneObject& root, int vertexLimit) {
  MeshGroups groups;
  CollectObjectsRecursive(root, root, vertexLimit, groups);
  CombineGroups(root, groups);
}

void KvTrackObjectCombiner::CombineMembers(SceneObject& root, const std::vector<Object>& members) {
  MeshGroups groups;
  for (const Object& member : members)
    if (CanBeMerged(*member, unlimited)) AddToGroup(*member, groups);
  CombineGroups(root, groups);
}
