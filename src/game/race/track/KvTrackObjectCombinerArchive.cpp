// Merges the meshes of a finished track piece, and keeps the original objects so that the piece can still be edited ("uncombined").
// Not called by the game yet, since Dressing.cpp merges the meshes while it creates a piece.
#include <map>
#include "core/extensions/SceneExtensions.h"
#include "core/motion/Movers.h"
#include "engine/storage/ResourceMaker.h"
#include "game/race/track/KvTrackObjectCombiner.h"
#include "game/race/track/TrackPiece.h"

using engine::Owned, engine::Ref, engine::SceneObject, engine::Scope;

// The original objects, by path. They can be loaded as resources.
static engine::Static<std::map<std::string, Owned<SceneObject>>> trackArchive;
static const char* const archivePath = "Assets/_Kovra/Environment/UncombinerArchive/archive_";  // only a name: there is no file

static const engine::ResourceMaker archiveMaker(archivePath + std::string("*"), [](const std::string& path) {
  const auto archive = trackArchive.find(path);
  if (archive == trackArchive.end()) return Owned<SceneObject>();
  Owned<SceneObject> root = SceneObject::CreateTemplate(archive->second->name);
  archive->second->Copy(root.get());
  return root;
});

static void Archive(SceneObject& object, const std::string& path) {
  Owned<SceneObject>& original = trackArchive[path];
  original = SceneObject::CreateTemplate(object.name);
  object.Copy(original.get());
}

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
  const std::string path = archivePath + sourcePiece.object->name + "_" + fileSuffix + ".json";
  sourcePiece.uncombinerPaths.push_back(path);
  Archive(baseTransform, path);
  CombineObjects(baseTransform, vertexLimit);
  if (!clearEmptyTransforms) return;

  std::vector<Ref<engine::Transform>> targets;  // empty objects that mark where others move to; they must stay
  for (const Ref<MoveTowards>& mover : baseTransform.All<MoveTowards>(Scope::Descendants, engine::Inactive::Include))
    targets.push_back(mover->target1);
  for (const Ref<SceneObject>& child : SceneObjectExtensions::ChildrenOf(baseTransform)) {
    const bool isTarget = std::ranges::find(targets, child->Transform()) != targets.end();
    if (!isTarget) DestroyEmptyTransformRecursive(*child);
  }
}

// Ends at the first child that isn't empty, so empty children after it stay.
bool KvTrackObjectCombiner::DestroyEmptyTransformRecursive(SceneObject& object) {
  for (const Ref<SceneObject>& child : SceneObjectExtensions::ChildrenOf(object))
    if (!DestroyEmptyTransformRecursive(*child)) return false;
  const bool hasOnlyTransform = object.Components().size() == 1;
  if (hasOnlyTransform) object.Destroy();
  return hasOnlyTransform;
}
