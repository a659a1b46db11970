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

// Objects that can be merged, because they are drawn and cast shadows in the same way.
struct MeshGroup {
  Ref<engine::Material> material;
  bool castsShadow;
  bool receivesShadow;
  bool isGround;
  int layer;
  std::vector<Ref<SceneObject>> members;

  static MeshGroup ForObject(SceneObject& object) {
    const MeshRenderer& renderer = *object.Get<MeshRenderer>();
    return {renderer.SharedMaterial(), renderer.castsShadow, renderer.receivesShadow, renderer.mesh->isGround, object.layer, {}};
  }
  bool Matches(const MeshGroup& other) const {
    return material == other.material && castsShadow == other.castsShadow && receivesShadow == other.receivesShadow &&
        isGround == other.isGround && layer == other.layer;
  }
  std::string ShaderName() const { return material && material->GetShader() ? material->GetShader()->name : "Surface"; }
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

// Returns true if the object has a single mesh with a single material, and its vertices are still in memory.
static bool CanBeCombined(SceneObject& object) {
  const Ref<MeshRenderer> renderer = object.Get<MeshRenderer>();
  return renderer && renderer->mesh && !renderer->mesh->vertices.empty() && renderer->materials.size() <= 1;
}

static void AddToGroup(SceneObject& object, MeshGroups& groups) {
  const MeshGroup newGroup = MeshGroup::ForObject(object);
  auto group = std::ranges::find_if(groups, [&](const MeshGroup& candidate) { return candidate.Matches(newGroup); });
  if (group == groups.end()) group = groups.insert(group, newGroup);
  group->members.push_back(&object);
}

// Collects the objects that can be merged. Scripted and inactive objects, and large meshes, are moved directly below the root, so
// that they don't depend on objects that are about to be merged and destroyed.
static void CollectObjectsRecursive(SceneObject& object, SceneObject& root, int vertexLimit, MeshGroups& groups) {
  const bool isRoot = &object == &root;
  if (IsScripted(object) || (!isRoot && !object.IsSwitchedOn())) {
    if (!isRoot) object.SetParent(&root);
    return;
  }
  if (const Ref<MeshRenderer> renderer = object.Get<MeshRenderer>()) {
    if (renderer->materials.size() > 1) {
      engine::LogError("### MeshCombiner skipped an object with two or more materials, not sure what to do with these yet (name: " +
          object.name + ")");
    } else if (CanBeCombined(object) && int(renderer->mesh->vertices.size()) < vertexLimit) {
      AddToGroup(object, groups);
    } else if (!isRoot) {
      object.SetParent(&root);
    }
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
  const Ref<SceneObject> combined = SceneObject::Create(group.ShaderName() + "_combinedObjects", &root);
  combined->layer = group.layer;

  Owned<Mesh> combinedMesh(new Mesh);
  combinedMesh->isGround = group.isGround;
  const engine::Matrix4 toCombined = glm::inverse(combined->Transform()->LocalToWorld());
  for (const Ref<SceneObject>& member : group.members) {
    engine::Append(*combinedMesh, *member->Get<MeshRenderer>()->mesh, toCombined * member->Transform()->LocalToWorld());
    CopyCollider(*member, *combined);
  }
  combinedMesh->Changed();
  engine::AddLodsLater(*combinedMesh);

  const Ref<MeshRenderer> renderer = combined->Add<MeshRenderer>();
  renderer->materials = group.members.front()->Get<MeshRenderer>()->materials;
  const std::string shaderName = group.ShaderName();
  const bool isTransparent = shaderName.find("_Cutout") != shaderName.npos || shaderName.find("_Transparent") != shaderName.npos;
  renderer->castsShadow = group.castsShadow && !isTransparent;  // transparent surfaces would cast solid shadows
  renderer->receivesShadow = group.receivesShadow || isTransparent;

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
    if (CanBeCombined(*member)) AddToGroup(*member, groups);
  CombineGroups(root, groups);
}
