#pragma once
#include <limits>
#include <string>
#include <vector>
#include "engine/core/Transform.h"

namespace KovraEngine {
class TrackPiece;
}

// Merges the meshes of objects with the same material, shadows and layer, so that the graphics card draws a few large meshes
// instead of many small ones. Used while a piece of road is created.
struct KvTrackObjectCombiner {
  using Object = engine::Ref<engine::SceneObject>;
  static constexpr int unlimited = std::numeric_limits<int>::max();

  // Merges the root and the objects below it. These stay separate: inactive objects, meshes with at least vertexLimit vertices, and
  // objects with components that may move or change them.
  static void CombineObjects(engine::SceneObject& root, int vertexLimit = unlimited);

  // ---- not called by the game yet
  static void CombineMembers(engine::SceneObject& root, const std::vector<Object>& members);  // merges these objects below the root

  // Merge the meshes of a finished track piece, and keep copies of its original objects, so that it can still be edited: see
  // KvTrackObjectCombinerArchive.cpp. `Combine` does this for each of the given objects, which may be null.
  //   clearEmptyTransforms: removes objects that have become empty
  //   fileSuffix: part of the name under which the originals are kept, such as "low"
  static void Combine(KovraEngine::TrackPiece& sourcePiece, Object qualityLow, Object qualityMedium, Object qualityHigh,
      const std::vector<Object>& DifficultyModifiers, bool clearEmptyTransforms, int vertexLimit);
  static void CombineUnderTransform(KovraEngine::TrackPiece& sourcePiece, engine::SceneObject& baseTransform,
      const std::string& fileSuffix, bool clearEmptyTransforms, int vertexLimit);
  // Destroys the object if it is empty, and all empty objects below it. Returns true if the object itself was destroyed.
  static bool DestroyEmptyTransformRecursive(engine::SceneObject& object);
};
