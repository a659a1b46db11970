#pragma once
#include <string>
#include <vector>
#include "engine/core/Transform.h"

namespace KovraEngine {
class TrackPiece;
}

// Merges the meshes of objects by material, so that the graphics card draws a few large meshes instead of many small ones. Used
// while a road is created, before any race. Objects are merged if they have the same material, shadows and layer. Objects with
// components other than meshes, colliders, cameras and lights stay separate, since these may move or change them.
struct KvTrackObjectCombiner {
  using Object = engine::Ref<engine::SceneObject>;
  // Merges the objects below the root. Inactive objects, and meshes with at least vertexLimit vertices, stay separate, too. All
  // objects that stay separate are moved directly below the root, since their parents may disappear.
  static void CombineObjects(engine::SceneObject& root, int vertexLimit);

  // ---- not called by the game yet
  // Merges exactly these objects, and removes what is left of them.
  static void CombineMembers(engine::SceneObject& root, const std::vector<Object>& members);

  // These merge the meshes of a finished track piece, and keep copies of its original objects, so that it can still be edited: see
  // KvTrackObjectCombinerArchive.cpp. Combine does it for each of the piece's root objects, which may be null.
  // clearEmptyTransforms: removes objects that have become empty. fileSuffix: part of the name under which the originals are kept,
  // such as "low".
  static void Combine(KovraEngine::TrackPiece& sourcePiece, Object qualityLow, Object qualityMedium, Object qualityHigh,
      const std::vector<Object>& DifficultyModifiers, bool clearEmptyTransforms, int vertexLimit);
  static void CombineUnderTransform(KovraEngine::TrackPiece& sourcePiece, engine::SceneObject& baseTransform,
      const std::string& fileSuffix, bool clearEmptyTransforms, int vertexLimit);
  // Destroys the object if it is empty, and all empty objects below it. Returns true if the object itself was destroyed.
  static bool DestroyEmptyTransformRecursive(engine::SceneObject& object);
};
