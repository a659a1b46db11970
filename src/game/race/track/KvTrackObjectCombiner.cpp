#include "game/race/track/KvTrackObjectCombiner.h"
#include "core/DzTools.h"
#include "core/motion/Spinners.h"
#include "engine/physics/Collider.h"
#include "engine/render/Camera.h"
#include "engine/render/DrawnMesh.h"
#include "engine/render/Light.h"
#include "engine/render/Renderer.h"
#include "engine/render/Shader.h"
#include "engine/storage/Resources.h"
#include "game/race/track/TrackMarkers.h"
#include "game/race/track/TrackPiece.h"

using engine::Mesh, engine::MeshRenderer, engine::Owned, engine::Reach, engine::Ref, engine::SceneObject;

namespace {

// Owns a merged mesh. Destroyed together with the object that shows it.
struct JoinedMesh : engine::Component {
  Owned<Mesh> mesh;
};

// Objects that can be merged, because they are drawn and cast shadows in the same way.
struct Group {
  Ref<engine::Material> material;
  bool castsShadow, receivesShadow, isGround;
  int layer;
  std::vector<Ref<SceneObject>> members;

  static Group Of(SceneObject& member) {
    const MeshRenderer& drawn = *member.Get<MeshRenderer>();
    return {drawn.SharedMaterial(), drawn.castsShadow, drawn.receivesShadow, drawn.mesh->isGround, member.layer, {}};
  }
  bool IsLike(const Group& other) const {
    return material == other.material && castsShadow == other.castsShadow && receivesShadow == other.receivesShadow &&
        isGround == other.isGround && layer == other.layer;
  }
  std::string Name() const { return material && material->GetShader() ? material->GetShader()->name : "Surface"; }
};
using Groups = std::vector<Group>;

}  // namespace

// ---- selection

static bool IsScripted(SceneObject& object) {
  return std::ranges::any_of(object.Components(), [](const auto& part) {
    const engine::Component* one = part.get();
    return !dynamic_cast<const engine::Transform*>(one) && !dynamic_cast<const MeshRenderer*>(one) &&
        !dynamic_cast<const engine::Collider*>(one) && !dynamic_cast<const engine::Camera*>(one) &&
        !dynamic_cast<const engine::Light*>(one);
  });
}

// True if the object is drawn as a single mesh with a single material, and its vertices are still in memory.
static bool IsDrawnWhole(SceneObject& object) {
  const Ref<MeshRenderer> drawn = object.Get<MeshRenderer>();
  return drawn && drawn->mesh && !drawn->mesh->vertices.empty() && drawn->materials.size() <= 1;
}
static void Sort(SceneObject& object, Groups& groups) {
  const Group kind = Group::Of(object);
  auto group = std::ranges::find_if(groups, [&](const Group& each) { return each.IsLike(kind); });
  if (group == groups.end()) group = groups.insert(group, kind);
  group->members.push_back(&object);
}

static void CollectObjectsRecursive(SceneObject& object, SceneObject& root, int vertexLimit, Groups& groups) {
  const bool isRoot = &object == &root;
  if (IsScripted(object) || (!isRoot && !object.IsSwitchedOn())) {
    if (!isRoot) object.SetParent(&root);
    return;
  }
  if (const Ref<MeshRenderer> drawn = object.Get<MeshRenderer>()) {
    if (drawn->materials.size() > 1)
      engine::LogError("### MeshCombiner skipped an object with two or more materials, not sure what to do with these yet (name: " +
          object.name + ")");
    else if (IsDrawnWhole(object) && int(drawn->mesh->vertices.size()) < vertexLimit) Sort(object, groups);
    else if (!isRoot) object.SetParent(&root);
  }
  std::vector<Ref<SceneObject>> children;
  for (const auto& child : object.Children()) children.push_back(child.get());
  for (const Ref<SceneObject>& child : children) CollectObjectsRecursive(*child, root, vertexLimit, groups);
}

// ---- merging

static void KeepCollider(SceneObject& member, SceneObject& combined) {
  const Ref<engine::Collider> collider = member.Get<engine::Collider>();
  if (!collider) return;
  const engine::Transform& place = *member.Transform();
  const Ref<SceneObject> copy = SceneObject::Create(engine::ClassName(typeid(*collider)) + "_" + member.name, &combined);
  copy->layer = member.layer;
  copy->Transform()->SetPositionAndRotation(place.Position(), place.Rotation());
  copy->Transform()->SetLocalScale(place.LocalScale());
  DzTools::CopyComponent(collider, copy);
  if (member.Get<InvisWall>()) copy->Add<InvisWall>();
}

static void JoinGroup(const Group& group, SceneObject& root) {
  const Ref<SceneObject> combined = SceneObject::Create(group.Name() + "_combinedObjects", &root);
  combined->layer = group.layer;
  Owned<Mesh> whole(new Mesh);
  whole->isGround = group.isGround;
  const engine::Matrix4 toRoot = glm::inverse(combined->Transform()->LocalToWorld());
  for (const Ref<SceneObject>& member : group.members) {
    engine::Append(*whole, *member->Get<MeshRenderer>()->mesh, toRoot * member->Transform()->LocalToWorld());
    KeepCollider(*member, *combined);
  }
  whole->Changed();
  engine::AddFarCopiesLater(*whole);
  const Ref<MeshRenderer> drawn = combined->Add<MeshRenderer>();
  drawn->materials = group.members.front()->Get<MeshRenderer>()->materials;
  const std::string kind = group.Name();
  const bool isSeenThrough = kind.find("_Cutout") != kind.npos || kind.find("_Transparent") != kind.npos;
  drawn->castsShadow = group.castsShadow && !isSeenThrough;
  drawn->receivesShadow = group.receivesShadow || isSeenThrough;
  const Ref<JoinedMesh> owner = combined->Add<JoinedMesh>();
  owner->mesh = std::move(whole);
  drawn->mesh = owner->mesh.get();
}

static void TakeAway(SceneObject& member) {
  std::vector<Ref<SceneObject>> children;
  for (const auto& child : member.Children()) children.push_back(child.get());
  for (const Ref<SceneObject>& child : children) child->SetParent(member.Parent());
  member.Destroy();
}

static void JoinGroups(SceneObject& root, const Groups& groups) {
  for (const Group& group : groups) {
    if (group.members.size() < 2) continue;
    JoinGroup(group, root);
    for (const Ref<SceneObject>& member : group.members)
      if (member.Get() != &root) TakeAway(*member);
      else member->Get<MeshRenderer>()->Destroy();
  }
}

void KvTrackObjectCombiner::Join(SceneObject& root, int vertexLimit) {
  Groups groups;
  CollectObjectsRecursive(root, root, vertexLimit, groups);
  JoinGroups(root, groups);
}
void KvTrackObjectCombiner::JoinAlike(SceneObject& root, const std::vector<Object>& members) {
  Groups groups;
  for (const Object& member : members)
    if (IsDrawnWhole(*member)) Sort(*member, groups);
  JoinGroups(root, groups);
}

// ---- merging a whole piece

// The original objects, by path.
static engine::Static<std::map<std::string, Owned<SceneObject>>> trackArchive;
static const char* const archivePath = "Assets/_Kovra/Environment/UncombinerArchive/archive_";
static const engine::ResourceMaker archived(archivePath + std::string("*"), [](const std::string& path) {
  const auto kept = trackArchive.find(path);
  if (kept == trackArchive.end()) return Owned<SceneObject>();
  Owned<SceneObject> root = SceneObject::CreateTemplate(kept->second->name);
  kept->second->Copy(root.get());
  return root;
});

void KvTrackObjectCombiner::Combine(KovraEngine::TrackPiece& sourcePiece, Object qualityLow, Object qualityMedium,
    Object qualityHigh, const std::vector<Object>& DifficultyModifiers, bool clearEmptyTransforms, int vertexLimit) {
  const auto combine = [&](Object root, const std::string& suffix) {
    if (root) CombineUnderTransform(sourcePiece, *root, suffix, clearEmptyTransforms, vertexLimit);
  };
  combine(qualityLow, "low");
  combine(qualityMedium, "medium");
  combine(qualityHigh, "high");
  for (size_t i = 0; i < DifficultyModifiers.size(); ++i) combine(DifficultyModifiers[i], "difficulty_" + std::to_string(i));
}

void KvTrackObjectCombiner::CombineUnderTransform(KovraEngine::TrackPiece& sourcePiece, SceneObject& baseTransform,
    const std::string& fileSuffix, bool clearEmptyTransforms, int vertexLimit) {
  engine::LogInfo("CombineUnderTransform() > baseTransform: " + baseTransform.name);
  const std::string& path =
      sourcePiece.uncombinerPaths.emplace_back(archivePath + sourcePiece.object->name + "_" + fileSuffix + ".json");
  Owned<SceneObject>& before = trackArchive[path] = SceneObject::CreateTemplate(baseTransform.name);
  baseTransform.Copy(before.get());
  std::vector<Ref<engine::Transform>> targets;  // targets of moving objects
  for (const Ref<MoveTowards>& mover : baseTransform.All<MoveTowards>(Reach::Below, true)) targets.push_back(mover->target1);
  Join(baseTransform, vertexLimit);
  if (!clearEmptyTransforms) return;
  std::vector<Ref<SceneObject>> children;
  for (const auto& child : baseTransform.Children()) children.push_back(child.get());
  for (const Ref<SceneObject>& child : children)
    if (std::ranges::find(targets, child->Transform()) == targets.end()) DestroyEmptyTransformRecursive(*child);
}

bool KvTrackObjectCombiner::DestroyEmptyTransformRecursive(SceneObject& t) {
  std::vector<Ref<SceneObject>> children;
  for (const auto& child : t.Children()) children.push_back(child.get());
  for (const Ref<SceneObject>& child : children)
    if (!DestroyEmptyTransformRecursive(*child)) return false;
  if (t.Components().size() > 1) return false;  // more than the Transform
  t.Destroy();
  return true;
}
