#pragma once
#include <string>
#include <vector>
#include "content/tracks/PieceModel.h"
#include "core/splines/BezierSpline.h"
#include "engine/storage/Resources.h"

// Returns where the rocks of an avalanche come to rest on this piece of road, in m to the right of its middle.
inline std::vector<float> RestingRocks(const std::string& pieceName) {
  using namespace engine;
  const content::Piece& road = content::LoadPiece(pieceName);
  std::vector<float> offsets;
  const Ref<SceneObject> slope = Resources::Load<SceneObject>("Track/rocks/" + pieceName);
  for (const auto& path : slope->All<Norv::Splines::BezierSpline>(Scope::Descendants, Inactive::Include)) {
    const Vector3 end = path->GetPoint(1);
    offsets.push_back(end.x - road.PositionAt(end.z, 0).x);
  }
  return offsets;
}
