#pragma once
#include <string>
#include <vector>
#include "engine/core/Transform.h"

namespace KovraEngine {
class TrackPiece;
}

// Merges the meshes of objects by material, so that the graphics card draws a few large meshes instead of many small ones. Used
// while a road is created, before any race. Objects that a class of the game moves or switches stay separate.
struct KvTrackObjectCombiner {
  using Object = engine::Ref<engine::SceneObject>;
  static void CombineObjects(engine::SceneObject& root, int vertexLimit);  // meshes with at least that many vertices stay separate

  // ---- not called by the game yet
  // Merges exactly these objects, and removes what is left of them.
  static void CombineMembers(engine::SceneObject& root, const std::vector<Object>& members);

  // For finished track pieces, see KvTrackObjectCombinerArchive.cpp. Takes the root objects of the piece, by quality and by
  // difficulty; each may be null. clearEmptyTransforms: removes objects that have become empty. fileSuffix: distinguishes the
  // originals of one piece.
  static void Combine(KovraEngine::TrackPiece& sourcePiece, Object qualityLow, Object qualityMedium, Object qualityHigh,
      const std::vector<Object>& DifficultyModifiers, bool clearEmptyTransforms, int vertexLimit);
  static void CombineUnderTransform(KovraEngine::TrackPiece& sourcePiece, engine::SceneObject& baseTransform,
      const std::string& fileSuffix, bool clearEmptyTransforms, int vertexLimit);
  static bool DestroyEmptyTransformRecursive(engine::SceneObject& t);  // including empty objects below it; true if it was destroyed
};
