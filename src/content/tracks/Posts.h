#pragma once
#include "content/tracks/MeshBuilder.h"

// What lamps, trees and poles beside a road look like, standing there and flying off: see FallingPosts.
namespace content {

void BuildLampPost(MeshBuilder& to, int side, float height, uint32_t colour, bool lit);
void BuildTree(MeshBuilder& to, float crown, uint32_t shape);  // m that it is high
void BuildBollard(MeshBuilder& to);
void BuildSnowPole(MeshBuilder& to);
void BuildMarker(MeshBuilder& to);  // white and red, as stand along a road

// What was added since the mesh had so many vertices is a post that stands there, in the builder's frame: once it is knocked down, it
// is drawn no more. Its pole gets thinner as the camera comes close, see ThinOut.
void MarkPost(MeshBuilder& things, size_t since);

}  // namespace content
