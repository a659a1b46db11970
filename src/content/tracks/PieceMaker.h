#pragma once
#include <cstdint>
#include <vector>

#include "content/tracks/Course.h"

namespace content {

// Builds one piece: the road with the ground beside it, its colliders and nodes, baked light, and copies for the distance. The
// classes in props/ add everything that stands on it.
class PieceMaker {
 public:
  PieceMaker(Area area, Area nextArea, Shape shape, uint32_t variant);
  Piece Make();
  Piece MakeTransition();

 private:
  // For parameters, see Course.
  void BeginPiece();
  void MakeRoad(const Brush& surface, float from, float to);
  void MakeSide(const AreaStyle& areaStyle, int side, float from, float to);
  void MakeWalls(const AreaStyle& areaStyle, float from, float to);
  void MakeFunnel(float from, float to);
  void MakeOutside(const AreaStyle& areaStyle, int side, float from, float to);
  void MakeNodes();
  void MakeDrivingLine();
  void MakeRespawnNodes();
  void MakeTraffic();
  void MakeEdges();
  TrackNode NodeAt(float z, float d) const;

  float SkyVisibility(const Vector3& position) const;
  void BakeLight(Mesh& mesh) const;
  void FinishMesh(Mesh& mesh) const;
  Piece Finish();

  std::vector<Vector3> RowAppearance(float z, bool isRoad) const;
  void AddLods(Piece& finished, Owned<Mesh> Piece::*part);
  static void AddLods(Mesh& scenery);

  Course course;
  Dice dice;
  Piece piece;
};

}  // namespace content
