#pragma once
#include <vector>
#include "content/tracks/Course.h"

// The steps in which PieceMaker.cpp builds a piece of track. The classes in props/ add everything that stands on it.
// For parameters, see Course.
namespace content {

Piece EmptyPiece();  // with meshes, but without faces

// ---- the ground, with its colliders

void AddRoadSurface(Piece& piece, const Course& course, const Brush& surface, float from, float to);
// Adds one side: the verge, the wall, and the land or the vault beyond it.
void AddRoadside(Piece& piece, const Course& course, const AreaStyle& areaStyle, float side, float from, float to);
void AddWallColliders(Piece& piece, const Course& course, const AreaStyle& areaStyle, float from, float to);
void AddFunnel(Piece& piece, const Course& course, float from, float to);  // walls that lead cars from the verge into a tunnel

// ---- places for drivers, traffic and props

void AddTrackNodes(Piece& piece, const Course& course);

// ---- light and levels of detail, added after all props

// Returns the light of the piece's lamps at a place, as baked into the vertices.
Vector3 LampLight(const std::vector<Lamp>& lamps, const Vector3& position, const Vector3& normal);
// Returns how much of the sky is visible from a place, from 0 to 1: nothing in closed areas, little under a gallery.
float SkyVisibility(const Course& course, const Vector3& position);
void BakeLight(Mesh& mesh, const Course& course, const std::vector<Lamp>& lamps);
// Breaks facets, bakes the light, and merges equal vertices.
void FinishMesh(Mesh& mesh, const Course& course, const std::vector<Lamp>& lamps);

void AddGroundLods(Piece& piece, const Course& course);  // adds copies of road and land with fewer rows of vertices
void AddSceneryLods(Mesh& scenery);                      // adds copies without parts that are too thin to be seen from afar

}  // namespace content
