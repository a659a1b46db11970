#pragma once
#include <array>
#include <vector>
#include "content/cars/CarShape.h"

namespace content {

enum class Face { Front, Rear };

// A smooth line along the body, through its heights or widths at the six places of a CarShape. It never swings past these values.
struct BodyLine {
  std::array<float, CarShape::Places> positions;  // z, from the nose to the tail
  std::array<float, CarShape::Places> values;

  float operator()(float z) const;

 private:
  float Slope(int i) const;  // change of the value per metre towards the tail; 0 at its peaks and lows
};

// The measures of the right half of a car's body, which follow from its shape. Lengths in metres; z is measured from the middle of
// the wheelbase, and grows towards the nose. Points seen from above are (x, z), points seen from the side (z, y).
class CarMeasures {
 public:
  explicit CarMeasures(const CarShape& originalShape);

  // ---- size, wheels and heights

  struct Axle {
    float z;
    float radius;  // radius of the axle's wheels
  };
  static constexpr float archScale = 1.055f;  // radius of a wheel arch, relative to its wheel
  static constexpr float tyreInset = .02f;    // distance from the flank to the tyre's outer side

  // The constructor calculates each of the following measures from the measures above it.
  const float frontAxle, rearAxle;  // z
  const float nose, tail;           // z of the ends
  const float maxHalfWidth;
  const float rearRadius;         // radius of the rear wheels
  const CarShape shape;           // the original shape, with enough room for the wheel arches
  const std::vector<Axle> axles;  // front, rear, then further ones
  const BodyLine shoulderHeight;  // height of the flanks' upper edge
  const BodyLine centerHeight;    // height of the body along the car's centre line
  const BodyLine relativeWidth;   // half width, relative to maxHalfWidth

  float HalfWidth(float z) const { return maxHalfWidth * relativeWidth(z); }
  float DeckHeight(float x, float z) const;  // height of bonnet, boot and the plane under the cabin
  Vector3 DeckNormal(float x, float z) const;
  float BottomHeight(float z) const;  // height of the lower edge, from the front lip over the sill to the rear valance

  // Return the z of a place ahead of a wheel arch or behind it. distance: from the axle, relative to the wheel's radius
  float AheadOfFrontArch(float distance) const { return frontAxle + shape.wheelRadius * distance; }
  float BehindFrontArch(float distance) const { return frontAxle - shape.wheelRadius * distance; }
  float AheadOfRearArch(float distance) const { return rearAxle + rearRadius * distance; }

  // ---- the outline seen from above, from the nose to the tail

  static constexpr size_t cornerColumns = 9;  // points from the middle of each end to the start of the flank
  const std::vector<Vector2> outline;
  const std::vector<Vector2> outlineNormals;  // normal at each point of the outline

  struct Insets {  // m
    float side, front, rear;
  };
  // Returns a point of the outline moved inwards. Corners shrink as a whole and never fold over.
  Vector2 InsetOutline(size_t i, const Insets& insets) const;
  struct ColumnRange {  // indices into `outline` and `columns`, the last one included
    size_t first, last;
  };
  ColumnRange ColumnsBetween(float front, float rear) const;  // the points of the outline between two z

  // ---- the painted skin: a column of points above each point of the outline

  // Points from the sill up to the shoulder, then over the deck to the car's middle
  using Column = std::vector<Vector3>;
  static constexpr int wallRows = 10;  // points from the sill to the shoulder
  static constexpr int ledgeRow = 3;   // the upper edge of the rear bumper
  static constexpr int foldRow = 5;    // the shoulder line, which is a fold on most cars
  const std::vector<Column> columns;

  Vector3 FlankPoint(size_t column, float height) const;  // the point of a column at this height
  float FlankX(float z, float y) const;                   // the flank's distance from the car's middle, at any place
  // Returns a point on the front or rear face, as (x, y). widthFraction: of the half width; heightFraction: of the face's height
  Vector2 PointOnFace(Face face, float widthFraction, float heightFraction) const;

  // ---- the rear bumper

  float InnerTyreX() const;  // x of the rear tyres' inner side
  // Height by which the bumper is cut away behind the rear wheels, at a point of the outline, so that cars behind see the tyres.
  float BumperCutHeight(Vector2 point) const;
  float TailFootInset() const;  // how far the bumper's lower edge lies ahead of the tail

  // ---- the seam between the front bumper and the front wing, which leans forward from the wheel arch to the lamp

  float SeamZ(float y) const;
  Vector2 SeamPoint(float y) const { return {SeamZ(y), y}; }  // seen from the side
  float SeamTopHeight() const;                                // where it turns inwards, to the bonnet's corner
  float FlankXAtSeam(float y) const;                          // the flank's distance from the car's middle at the seam

 private:
  std::vector<Axle> MakeAxles() const;
  BodyLine LineThrough(const std::array<float, CarShape::Places>& values) const;

  // The ends of the flank, between the rounded corners
  float FlankFront() const { return nose - shape.noseCurveLength; }
  float FlankRear() const { return tail + shape.tailCurveLength; }
  struct EndCurve {
    float flankEnd;    // z where the curve begins
    float length;      // m from there to the end of the car: positive at the nose, negative at the tail
    float squareness;  // 2 is an ellipse
  };
  Vector2 PointOfEnd(const EndCurve& curve, float fraction) const;
  std::vector<Vector2> MakeOutline() const;
  std::vector<Column> MakeColumns() const;
};

// Returns the column above a point of the outline.
CarMeasures::Column MakeSkinColumn(const CarMeasures& car, size_t i);

}  // namespace content
