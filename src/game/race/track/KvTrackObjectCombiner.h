#pragma once
#include "engine/core/Transform.h"

namespace KovraEngine {
class TrackPiece;
}

// Joins what is drawn of the things on a track piece: all that are of one material become one mesh, so that the card gets a few
// large things in place of many small ones. For the makers of roads, before anybody drives there. Whatever a class of the game
// moves or switches stays by itself.
struct KvTrackObjectCombiner {
  using Object = engine::Ref<engine::SceneObject>;
  // The roots of a piece's things, by quality and by difficulty; one may be missing. clearEmptyTransforms: objects on which nothing
  // is left go. vertexLimit: a mesh with as many is large enough by itself.
  static void Combine(KovraEngine::TrackPiece& sourcePiece, Object qualityLow, Object qualityMedium, Object qualityHigh,
      const std::vector<Object>& DifficultyModifiers, bool clearEmptyTransforms, int vertexLimit);
  static void CombineUnderTransform(KovraEngine::TrackPiece& sourcePiece, engine::SceneObject& baseTransform,
      const std::string& fileSuffix, bool clearEmptyTransforms, int vertexLimit);
  static void Join(engine::SceneObject& root, int vertexLimit);  // the same, of things that belong to no piece yet
  static void JoinAlike(engine::SceneObject& root, const std::vector<Object>& members);  // exactly these; what is left of them goes
  static bool DestroyEmptyTransformRecursive(engine::SceneObject& t);  // with what is empty below it. True: it was
};
