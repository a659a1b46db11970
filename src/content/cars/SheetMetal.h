#pragma once

#include <cstdint>
#include <optional>
#include <vector>
#include "content/cars/CarMaker.h"

// The material from which cars are made: triangles, and the tools that cut and press them.
namespace content {

// Layers of a car's faces. Tools only affect the layers that they select. A face can lie on several layers.
enum Layer : uint8_t {
  shellLayer = 1,   // the painted skin
  cabinLayer = 2,   // windows, pillars and roof
  floorLayer = 4,   // what is below the car
  detailLayer = 8,  // everything that is set on the car
  deckLayer = 16,   // the part of the skin between the shoulders
  everyLayer = 255
};

// What a face is made of, and where it belongs.
struct FaceKind {
  Finish finish = Finish::Paint;
  CarPart part = CarPart::Body;
  uint8_t layer = detailLayer;  // bits of Layer
  uint8_t smoothingGroup = 0;   // normals are only smoothed within a group
};

struct Triangle : FaceKind {
  Vertex corners[3];

  Vector3 Normal() const;  // direction that the triangle faces; its length is twice the triangle's area
  Vector3 Centre() const;
};

// Returns the same key for positions in the same smoothing group that are the same to 0.2 mm.
uint64_t PositionKey(Vector3 position, uint8_t smoothingGroup = 0);

// A convex outline that is pushed through the sheet along one axis.
struct Tool {
  static constexpr float anyDirection = -2;  // a minCosine below all cosines: the tool affects the metal whichever way it faces
  static constexpr size_t maxCorners = 12;   // of a polygon; an outline with more points stands for a circle

  // The side from which the tool comes. It decides which coordinates the outline has:
  // - (z, y) from the right, {1, 0, 0}: for doors and flanks
  // - (x, z) from above or below, {0, 1, 0} or {0, -1, 0}: for bonnets and floors
  // - (x, y) from the front or the rear, {0, 0, 1} or {0, 0, -1}: for faces with lamps
  Vector3 axis{1, 0, 0};
  std::vector<Vector2> outline;
  std::optional<Finish> onlyFinish;  // the only finish that is affected; none: all are
  std::optional<Finish> finish;      // given to the inside; none: it keeps its own
  Finish wallFinish = Finish::Gap;
  std::optional<CarPart> part;  // given to the inside; none: it keeps its own
  float depth = 0;              // metres pushed in; negative raises
  bool removesInside = false;   // removes the inside and leaves the walls
  uint8_t layers = shellLayer;
  float minCosine = .15f;         // minimum cosine between the sheet's normal and the axis
  float minPosition = -Infinity;  // minimum position along the axis of the triangles that are affected

  bool IsRound() const { return outline.size() > maxCorners; }
};

// Edges that bend by more than this angle stay hard.
struct Crease {
  float degrees = 35;
};

// A sheet of metal that tools cut, groove, press and fold. It is the right half of a car (x >= 0); Mirror adds the left half at the
// end.
class SheetMetal {
 public:
  std::vector<Triangle> triangles;

  // Faces are visible from the side from which their corners run clockwise.
  void AddTriangle(Vector3 a, Vector3 b, Vector3 c, const FaceKind& kind);
  void AddQuad(Vector3 a, Vector3 b, Vector3 c, Vector3 d, const FaceKind& kind);
  // Adds the faces between each line of points and the next one.
  using Lines = std::vector<std::vector<Vector3>>;
  void AddLoft(const Lines& lines, Finish finish, CarPart part = CarPart::Body, Crease crease = {});
  // Adds the faces between closed rings in the same way; the last point of a ring is joined to its first one.
  void AddTube(const Lines& rings, Finish finish, CarPart part = CarPart::Body, Crease crease = {});
  // Adds a flat, convex face that is seen from the side to which `outward` points. The first three corners must not lie on a line.
  void AddPlate(std::vector<Vector3> corners, Vector3 outward, Finish finish, CarPart part = CarPart::Body);
  // Adds a box whose upper face may be smaller, so that its edges are bevelled.
  void AddBlock(Vector3 center, Vector3 size, float bevel, Finish finish, CarPart part = CarPart::Body);
  // Adds the right half of a block on the car's centre line; Mirror adds the left one.
  void AddHalfBlock(Vector3 center, Vector3 size, float bevel, Finish finish, CarPart part = CarPart::Body);
  // Adds the end of a pipe that opens to the rear: outer ring, rim and dark inside.
  void AddPipe(Vector3 center, float radius, float length, CarPart part);

  void Smooth(Crease crease, size_t firstTriangle = 0);  // sets the normals of this triangle and of all after it
  void Apply(const Tool& tool);                          // cuts the tool's outline, and changes what lies inside
  // Raises the area within `corners`, which run clockwise seen from above. Its edge is rounded over `edgeWidth` metres.
  void RaiseArea(const std::vector<Vector2>& corners, float height, float edgeWidth);
  // Draws a narrow dark line along points, as between two panels. minCosine: see Tool; by default, the line ends where the metal
  // turns away
  void Groove(Vector3 axis, const std::vector<Vector2>& points, float width, uint8_t layers = shellLayer,
      Finish finish = Finish::Seam, std::optional<float> minCosine = {});
  // Removes corners without a visible effect. maxError: how far a surface may move, in metres.
  void Simplify(float maxError);
  void Mirror();  // adds the left half
};

// Returns one mesh for each finish of each part, in the colours of that finish. See CarPieces.cpp
std::vector<CarPiece> MakePieces(const SheetMetal& sheet);
Car CarFromSheet(const SheetMetal& sheet);  // without wheels and markers. See CarMaker.cpp

}  // namespace content
