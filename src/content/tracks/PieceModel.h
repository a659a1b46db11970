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
std::string ModelPath(const std::string& piece);  // of the resource
Ref<PieceModel> LoadModel(const std::string& piece);

}  // namespace content
