#pragma once
#include <array>
#include <cstdint>
#include <string>
#include <utility>
#include <vector>
#include "content/cars/CarShape.h"
#include "content/cars/SheetMetal.h"

namespace content {

enum class Face { Front, Rear };

// A smooth curve through six heights or widths that never swings past its keys.
struct Profile6 {
  std::array<float, 6> positions;  // z, from the nose to the tail
  std::array<float, 6> values;

  float operator()(float z) const;

 private:
  float Slope(int i) const;  // per metre towards the tail; 0 where the values turn
};

std::vector<Vector2> Circle(Vector2 centre, float radius, int sides);
std::vector<Vector2> Rectangle(Vector2 low, Vector2 high);  // from two opposite corners

// The right half of a car's body: its measures, and the sheet from which it is made. CarDetails.h lists what is cut into it and set
// on it. Lengths in metres; z is measured from the middle of the wheelbase.
class CarShell {
 public:
  CarShell(const CarShape& carShape, const PartStyles& partStyles);
  void Build();  // the painted skin from sill to bonnet, the underside, and the holes for the wheels
  Car Assemble() const;

  struct Axle {
    float z;
    float radius;  // of its wheels
  };
  static constexpr size_t cornerColumns = 9;  // outline points from the middle of each end to the start of the flank
  static constexpr float archScale = 1.055f;  // radius of a wheel arch, relative to its wheel

  CarShape shape;
  SheetMetal sheet;
  std::vector<Axle> axles;  // front, rear, then further ones
  float frontAxle;
  float rearAxle;
  float nose, tail;  // z of the ends
  float maxHalfWidth;
  float rearRadius;                     // of the rear wheels
  Profile6 shoulderHeight;              // of the flanks' upper edge
  Profile6 centreHeight;                // of the car's centre line
  std::vector<Vector2> outline;         // from above (x, z), nose to tail
  std::vector<Vector2> outlineNormals;  // at its points

  // Measures
  float HalfWidth(float z) const;
  float DeckHeight(float x, float z) const;  // height of bonnet, boot and the plane under the cabin
  Vector3 DeckNormal(float x, float z) const;
  float BottomHeight(float z) const;  // height of the lower edge, from the front lip over the sill to the rear valance
  Vector3 FlankPoint(size_t column, float height) const;  // point of the wall above an outline point
  float FlankX(float z, float y) const;                   // the flank's distance from the car's middle
  // Returns an outline point moved inwards: by `side` on the flanks, by `front` and `rear` at the ends. Corners shrink as a whole
  // and never fold over.
  Vector2 InsetOutline(size_t i, float side, float front, float rear) const;
  // Returns the first outline point behind `front` and the last one ahead of `rear`.
  std::pair<size_t, size_t> ColumnsBetween(float front, float rear) const;
  // Returns a point on the front or rear face. x: fraction of the half width, y: fraction of the face's height
  Vector2 PointOnFace(Face face, float x, float y) const;

  // The seam between the front bumper and the front wing
  Vector2 SeamPoint(float y) const;  // z and y
  float SeamTopHeight() const;       // where it turns inwards, to the bonnet's corner
  float FlankXAtSeam(float y) const;

  // Adds a marker on the car's centre line, or a pair beside it, of which `position` is the right one.
  void AddMarker(const std::string& name, CarPart part, Vector3 position);
  void AddLampMarkers();  // at the centre of the lit faces

 private:
  static constexpr int wallRows = 10;      // points of a shell column below the deck
  static constexpr size_t endColumns = 5;  // columns of each end that share one strip of deck

  void MakeOutline();

  // The skin
  float FlaredX(float x, float z, float y, float heightFraction) const;
  std::vector<Vector3> ShellColumn(size_t i) const;
  bool IsUnderCabin(Vector3 position) const;  // the deck is invisible there
  void BuildSkin();
  void Stitch(const std::vector<Vector3>& a, const std::vector<Vector3>& b, bool isReversed, uint8_t smoothingGroup);
  void SmoothDeck(const std::vector<std::vector<Vector3>>& columns);

  // Below the skin
  float InnerTyreX() const;  // x of the rear tyres' inner side
  // Height by which the bumper is cut away behind the rear wheels, at a point of the outline, so that cars behind see the tyres.
  float BumperCutHeight(Vector2 point) const;
  float TailFootInset() const;  // how far the bumper's lower edge lies ahead of the tail
  void BuildFloor();
  void CutArches();
  void CutArch(const Axle& axle);
  void BuildUnderside();

  Profile6 plan;  // half width relative to the widest place
  std::vector<Marker> markers;
};

}  // namespace content
