#pragma once
#include <vector>
#include "content/tracks/Course.h"

// The steps in which PieceMaker.cpp builds a piece of track. The functions in props/ add everything that stands on the piece.
namespace content {

Piece EmptyPiece();  // returns a piece whose meshes have no triangles yet

// ---- the ground and its colliders, in PieceGround.cpp

// A part of the piece whose road has the cross-section of one area.
struct Stretch {
  const AreaStyle& style;
  float from, to;  // z
};
void AddRoadSurface(Piece& piece, const Course& course, const Stretch& stretch);
// Adds the verge, the wall, and the land or the vault beyond the wall. side: -1 left, 1 right
void AddRoadside(Piece& piece, const Course& course, const Stretch& stretch, float side);
void AddWallColliders(Piece& piece, const Course& course, const Stretch& stretch);
// Adds two walls that lead cars from a wide verge into a tunnel. from, to: z
void AddFunnel(Piece& piece, const Course& course, float from, float to);

// ---- places for drivers, traffic and props, in TrackNodes.cpp

void AddTrackNodes(Piece& piece, const Course& course);

// ---- light, in BakedLight.cpp. Positions are in the piece's space.

// Returns the light of the piece's lamps on a surface.
Vector3 LampLight(const std::vector<Lamp>& lamps, const Vector3& position, const Vector3& normal);
// Returns how much of the sky is visible, from 0 to 1. It is 0 in closed areas, and low under a gallery.
float SkyVisibility(const Course& course, const Vector3& position);
void BakeLight(Mesh& mesh, const Course& course, const std::vector<Lamp>& lamps);  // stores both values in the vertices

// Completes a visible mesh once it has all its faces: gives rocks flat faces, bakes the light, and merges equal vertices.
void FinishMesh(Mesh& mesh, const Course& course, const std::vector<Lamp>& lamps);

// ---- copies for drawing from afar, in PieceLods.cpp

void AddGroundLods(Piece& piece, const Course& course);  // copies of road and land with fewer rows of vertices
void AddSceneryLods(Mesh& scenery);                      // copies without parts that are too thin to be seen from afar

}  // namespace content
