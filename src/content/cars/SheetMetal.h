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

// A convex outline that is pushed through the sheet along one axis. Everything inside the outline changes.
struct Tool {
  // The side from which the tool comes. It decides which coordinates the outline has:
  // - (z, y) from the right, {1, 0, 0}: for doors and flanks
  // - (x, z) from above or below, {0, 1, 0} or {0, -1, 0}: for bonnets and floors
  // - (x, y) from the front or the rear, {0, 0, 1} or {0, 0, -1}: for faces with lamps
  Vector3 axis{1, 0, 0};
  std::vector<Vector2> outline;

  // Which triangles are affected
  uint8_t layers = shellLayer;               // bits of Layer
  std::optional<Finish> onlyFinish;          // by default, all finishes
  float minCosine = .15f;                    // minimum cosine between the triangle's normal and the axis
  static constexpr float anyDirection = -2;  // value of minCosine that includes triangles of all directions
  float minPosition = -Infinity;             // minimum position along the axis

  // What happens to the affected triangles
  std::optional<Finish> finish;  // by default, they keep their finish
  std::optional<CarPart> part;   // by default, they stay with their part
  float depth = 0;               // m by which they are pushed in; negative: raised
  bool removesInside = false;    // removes them, and leaves only the walls

  // The walls between a pushed or raised area and the sheet around it
  Finish wallFinish = Finish::Gap;
  // An outline with more than 12 corners stands for a curve, so its walls are shaded without edges.
  bool IsRound() const { return outline.size() > 12; }
};

// Edges between faces that bend by more than this angle stay hard; others are smoothed.
struct Crease {
  float degrees = 35;
};

// A sheet of metal that tools cut, groove, press and fold. It is the right half of a car (x >= 0); Mirror adds the left half at the
// end.
class SheetMetal {
 public:
  std::vector<Triangle> triangles;

  // ---- adding faces, which are visible from the side from which their corners run clockwise

  void AddTriangle(Vector3 a, Vector3 b, Vector3 c, const FaceKind& kind);
  void AddQuad(Vector3 a, Vector3 b, Vector3 c, Vector3 d, const FaceKind& kind);
  // Adds a flat, convex face that is seen from the side to which `outward` points. The first three corners must not lie on a line.
  void AddPlate(std::vector<Vector3> corners, Vector3 outward, Finish finish, CarPart part = CarPart::Body);

  using Lines = std::vector<std::vector<Vector3>>;
  // Adds the faces between each line of points and the next line.
  void AddLoft(const Lines& lines, Finish finish, CarPart part = CarPart::Body, Crease crease = {});
  // Adds the faces between closed rings: like AddLoft, but also joins the last point of each ring to its first point.
  void AddTube(Lines rings, Finish finish, CarPart part = CarPart::Body, Crease crease = {});

  // ---- adding solids. Lengths are in m

  // Adds a box. bevel: width of the sloping edges between its sides, and round its upper face
  void AddBlock(Vector3 center, Vector3 size, float bevel, Finish finish, CarPart part = CarPart::Body);
  // Adds the right half of a block on the car's centre line; Mirror adds the left half.
  void AddHalfBlock(Vector3 center, Vector3 size, float bevel, Finish finish, CarPart part = CarPart::Body);
  // Adds the end of a pipe, whose opening faces the rear. opening: middle of the opening; length: towards the front
  void AddPipe(Vector3 opening, float radius, float length, CarPart part);

  // ---- working the metal

  void Apply(const Tool& tool);  // cuts the tool's outline, and changes what lies inside
  // Raises the area within `corners` (x, z), which run clockwise seen from above. Its edge is rounded over `edgeWidth` metres.
  void RaiseArea(const std::vector<Vector2>& corners, float height, float edgeWidth);
  // Draws a narrow dark line along points, as between two panels. axis, minCosine: see Tool; by default, the line ends where the
  // metal turns away
  void Groove(Vector3 axis, const std::vector<Vector2>& points, float width, uint8_t layers = shellLayer,
      Finish finish = Finish::Seam, std::optional<float> minCosine = {});
  void Smooth(Crease crease, size_t firstTriangle = 0);  // sets the normals of this triangle and of all after it

  // ---- finishing the sheet

  // Removes corners without a visible effect. maxError: m by which a surface may move
  void Simplify(float maxError);
  void Mirror();  // adds the left half
};

// Returns one mesh for each finish of each part, in the colours of that finish (CarPieces.cpp).
std::vector<CarPiece> MakePieces(const SheetMetal& sheet);
// Returns a car without wheels and markers (CarMaker.cpp).
Car CarFromSheet(const SheetMetal& sheet);

}  // namespace content
