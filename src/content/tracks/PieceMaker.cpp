#include "content/tracks/PieceParts.h"
#include "content/tracks/props/Props.h"
#include "engine/render/Display.h"

namespace content {

Piece EmptyPiece() {  // creates all meshes except the occluder, which FinishMeshes adds
  Piece piece{};
  for (Owned<Mesh>* mesh :
      {&piece.road, &piece.land, &piece.scenery, &piece.walls, &piece.aboveWalls, &piece.outside, &piece.roof, &piece.shadowCaster})
    mesh->reset(new Mesh);
  piece.shadowCaster->shadow.reset(new Mesh);
  return piece;
}

static Piece PieceAlong(const Course& course) {
  Piece piece = EmptyPiece();
  piece.area = course.area;
  piece.shape = course.shape;
  piece.exit = course.At(course.length, 0);
  piece.length = course.length;
  piece.rampProfile = course.rampProfile;
  return piece;
}

void FinishMesh(Mesh& mesh, const Course& course, const std::vector<Lamp>& lamps) {
  BreakFacets(mesh);
  BakeLight(mesh, course, lamps);
  mesh.Weld();
}

static void FinishMeshes(Piece& piece, const Course& course) {
  constexpr float minThickness = .8f;  // m; thinner parts are left out of the occluder
  piece.occluder = piece.scenery->SimplifiedShape(minThickness);
  for (Mesh* mesh : {piece.road.get(), piece.land.get(), piece.scenery.get()}) FinishMesh(*mesh, course, piece.lamps);
  for (Mesh* collider : {piece.walls.get(), piece.aboveWalls.get(), piece.outside.get(), piece.roof.get()}) collider->Changed();
  Mesh& shadow = *piece.shadowCaster->shadow;
  shadow.Weld();
  shadow.Changed();
  piece.shadowCaster->bounds = shadow.bounds;
  piece.land->isGround = true;
}

Piece MakePiece(Area area, Shape shape, uint32_t variant) {
  Dice dice(int32_t(Course::SeedOf(area, shape, variant)));
  const Course course(area, area, shape, variant, dice);
  Piece piece = PieceAlong(course);
  AddRoadSurface(piece, course, course.style.road, 0, course.length);
  for (float side : {-1.f, 1.f}) AddRoadside(piece, course, course.style, side, 0, course.length);
  AddWallColliders(piece, course, course.style, 0, course.length);
  AddTrackNodes(piece, course);
  if (course.style.closed) piece.tunnels.push_back(course.WholePieceTunnel());

  const Site site{course, piece, dice};
  AddShapeProps(site);
  AddAreaProps(site);

  FinishMeshes(piece, course);
  if (Display::IsOpen()) {  // a server or a test without pictures needs no levels of detail
    AddSceneryLods(*piece.scenery);
    AddGroundLods(piece, course);
  }
  return piece;
}

Piece MakeTransition(Area from, Area to, uint32_t variant) {
  constexpr float funnelLength = 40, tunnelWidth = 24, tunnelHeight = 9;  // m
  Dice dice(int32_t(Course::SeedOf(from, Shape::Straight, variant)));
  const Course course(from, to, Shape::Straight, variant, dice);
  const AreaStyle &style = course.style, &next = course.nextStyle, &tube = StyleOf(Area::Tunnel);
  const float length = course.length, coverFrom = course.coverFrom, coverTo = course.coverTo;
  Piece piece = PieceAlong(course);
  AddRoadSurface(piece, course, style.road, 0, length / 2);
  AddRoadSurface(piece, course, next.road, length / 2, length);
  for (float side : {-1.f, 1.f}) {  // the land reaches one row into the tunnel, so that no gap shows beside its mouths
    AddRoadside(piece, course, style, side, 0, coverFrom + Course::rowSpacing);
    AddRoadside(piece, course, tube, side, coverFrom, coverTo);
    AddRoadside(piece, course, next, side, coverTo - Course::rowSpacing, length);
  }
  AddWallColliders(piece, course, style, 0, coverFrom);
  AddFunnel(piece, course, coverFrom - funnelLength, coverFrom);
  AddWallColliders(piece, course, tube, coverFrom, coverTo);
  AddWallColliders(piece, course, next, coverTo, length);
  AddTrackNodes(piece, course);
  const Vector3 tunnelSize(tunnelWidth, tunnelHeight, coverTo - coverFrom);
  piece.tunnels = {{course.At((coverFrom + coverTo) / 2, 0, 4), tunnelSize}};

  AddTransitionProps({course, piece, dice});
  FinishMeshes(piece, course);
  return piece;  // without levels of detail, since its tunnel is only seen from nearby
}

}  // namespace content
