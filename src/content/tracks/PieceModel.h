#pragma once
#include <map>
#include <string>
#include "content/tracks/PieceTemplates.h"

namespace content {

// The meshes of a piece of track, which can be made on any thread.
struct PieceModel : engine::Object {
  Piece piece;
  std::map<Kovra::RoadSurfaceType, Owned<Mesh>> ground;  // the road's colliders
};
Ref<PieceModel> LoadModel(const std::string& piece);

}  // namespace content
