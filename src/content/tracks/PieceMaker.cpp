#include "content/tracks/Facets.h"
#include "content/tracks/PieceParts.h"
#include "content/tracks/props/Props.h"
#include "engine/render/Display.h"

namespace content {

Piece EmptyPiece() {
  Piece piece{};
  // FinishMeshes creates the remaining mesh, the occluder.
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
  piece.land->isGround = true;

  for (Mesh* collider : {piece.walls.get(), piece.aboveWalls.get(), piece.outside.get(), piece.roof.get()}) collider->Changed();

  Mesh& shadow = *piece.shadowCaster->shadow;
  shadow.Weld();
  piece.shadowCaster->bounds = shadow.bounds;
}

// Returns the box around a piece of an area that is a tunnel from end to end.
static SolidBox WholePieceTunnel(const Course& course) {
  constexpr float distance = 20;            // m, from the road's middle to beyond its walls
  constexpr float height = 12, middle = 4;  // m: of the box, and of its middle above the road
  const float shift = course.CenterX(course.length);
  if (!course.sweep)
    return {
        {course.CenterX(course.length / 2), middle, course.length / 2}, {2 * distance + std::abs(shift), height, course.length}};

  float left = 0, right = 0;
  for (float z : course.rows) {
    left = std::min(left, course.CenterX(z) - distance);
    right = std::max(right, course.CenterX(z) + distance);
  }
  const Vector3 end = course.At(course.length, 0);  // in a sweep, the way along the z axis is shorter than the road
  return {{(left + right) / 2, middle + end.y / 2, end.z / 2}, {right - left, height + std::abs(end.y), end.z}};
}

Piece MakePiece(Area area, Shape shape, uint32_t variant) {
  Dice dice(int32_t(Course::SeedOf(area, shape, variant)));
  const Course course(area, area, shape, variant, dice);
  const Stretch wholePiece{course.style, 0, course.length};
  Piece piece = PieceAlong(course);
  AddRoadSurface(piece, course, wholePiece);
  for (float side : {-1.f, 1.f}) AddRoadside(piece, course, wholePiece, side);
  AddWallColliders(piece, course, wholePiece);
  AddTrackNodes(piece, course);
  if (course.style.closed) piece.tunnels.push_back(WholePieceTunnel(course));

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

// Returns the box around the tunnel of a transition.
static SolidBox TransitionTunnel(const Course& course) {
  constexpr float width = 24, height = 9, middle = 4;  // m; middle: above the road
  const float middleZ = (course.coverFrom + course.coverTo) / 2;
  return {course.At(middleZ, 0, middle), {width, height, course.coverTo - course.coverFrom}};
}

Piece MakeTransition(Area from, Area to) {
  constexpr uint32_t variant = 1;  // there is one transition between two areas
  Dice dice(int32_t(Course::SeedOf(from, Shape::Straight, variant)));
  const Course course(from, to, Shape::Straight, variant, dice);
  Piece piece = PieceAlong(course);

  const float middle = course.length / 2;
  AddRoadSurface(piece, course, {course.style, 0, middle});
  AddRoadSurface(piece, course, {course.nextStyle, middle, course.length});

  const Stretch tunnel{StyleOf(Area::Tunnel), course.coverFrom, course.coverTo};
  constexpr float overlap = Course::rowSpacing;  // the land reaches into the tunnel, so that no gap shows beside its mouths
  for (float side : {-1.f, 1.f}) {
    AddRoadside(piece, course, {course.style, 0, tunnel.from + overlap}, side);
    AddRoadside(piece, course, tunnel, side);
    AddRoadside(piece, course, {course.nextStyle, tunnel.to - overlap, course.length}, side);
  }

  constexpr float funnelLength = 40;  // m
  AddWallColliders(piece, course, {course.style, 0, tunnel.from});
  AddFunnel(piece, course, tunnel.from - funnelLength, tunnel.from);
  AddWallColliders(piece, course, tunnel);
  AddWallColliders(piece, course, {course.nextStyle, tunnel.to, course.length});

  AddTrackNodes(piece, course);
  piece.tunnels = {TransitionTunnel(course)};
  AddTransitionProps({course, piece, dice});
  FinishMeshes(piece, course);
  return piece;  // without levels of detail, since its tunnel is only seen from nearby
}

}  // namespace content
