#pragma once

#include "content/cars/CarShape.h"
#include "content/cars/SheetMetal.h"
#include "engine/core/Hermite.h"

namespace content {
// Smooth curve through six heights or widths that never swings past its keys.
struct Profile6 {
  std::array<float, 6> positions, values;  // positions: z, from the nose to the tail

  float operator()(float z) const {
    if (z >= positions[0]) return values[0];
    if (z <= positions[5]) return values[5];
    int i = 0;
    while (z < positions[i + 1]) i++;
    const float length = positions[i] - positions[i + 1];
    return Hermite(values[i], Slope(i) * length, values[i + 1], Slope(i + 1) * length, (positions[i] - z) / length);
  }

  // Slope at a key, per metre towards the tail; 0 where the values turn, so that the curve never swings past them.
  float Slope(int i) const {
    auto step = [&](int k) { return (values[k + 1] - values[k]) / (positions[k] - positions[k + 1]); };
    if (i == 0) return step(0);
    if (i == 5) return step(4);
    float a = step(i - 1), b = step(i);
    return a * b <= 0 ? 0 : 2 * a * b / (a + b);
  }
};

std::vector<Vector2> Circle(Vector2 centre, float radius, int sides);

// Builds one car: a shell and a cabin as sheets, then every detail cut into them or set on them. Works on the right half; all sizes
// come from the CarShape.
class CarBuilder {
 public:
  CarBuilder(const CarShape& carShape, const PartStyles& partStyles);
  Car Build();
  Car BuildBossTrim();         // additional armour and spikes of the boss's truck
  Vector3 ChimneyTop() const;  // opening of the right chimney

 private:
  struct Axle {
    float z, radius;
  };
  enum CabinCell : uint8_t { Pillar, Rubber, Pane, Post };
  struct CabinColumn {
    Vector3 base, top;
    CabinCell next;  // material between this column and the following one
  };
  static constexpr int wallRows = 10;         // points of a shell column below the deck
  static constexpr size_t cornerColumns = 9;  // outline points from the middle of each end to the start of the flank
  static constexpr size_t endColumns = 5;     // columns of each end that share one strip of deck

  CarShape shape;
  SheetMetal sheet;
  Profile6 shoulderHeight, centreHeight, plan;
  std::vector<Marker> markers;
  std::vector<Axle> axles;  // front, rear, then further ones
  float frontAxle, rearAxle, nose, tail, maxHalfWidth, rearRadius;
  std::vector<Vector2> outline, outlineNormals;  // plan view (x, z) of the right half, nose to tail

  // Shell
  float HalfWidth(float z) const;
  float DeckHeight(float x, float z) const;
  Vector3 DeckNormal(float x, float z) const;
  float BottomHeight(float z) const;
  float InnerTyreX() const;  // x of the rear tyres' inner side
  float BumperCutHeight(Vector2 point) const;
  void MakeOutline();
  Vector2 InsetOutline(size_t i, float side, float front, float rear) const;
  float FlaredX(float x, float z, float y, float heightFraction) const;
  std::vector<Vector3> ShellColumn(size_t i) const;
  void BuildShell();
  void Stitch(const std::vector<Vector3>& a, const std::vector<Vector3>& b, bool isReversed, uint8_t smoothingGroup);
  void SmoothDeck(const std::vector<std::vector<Vector3>>& columns);
  void BuildFloor();
  void BuildUnderside();
  void CutArches();

  // Panels
  // `rear` selects the tail's face instead of the nose's. On a face, x is a fraction of the car's half width, y one of the face's
  // height. depth: m pushed in; negative raises.
  Vector2 PointOnFace(bool rear, float x, float y) const;
  void Press(bool rear, const std::vector<Vector2>& polygon, Finish finish, float depth, Finish wallFinish = Finish::Gap);
  void PressRound(bool rear, Vector2 centre, float radius, Finish finish, float depth, Finish wallFinish = Finish::Gap);
  void AssignPart(CarPart part, const std::vector<Vector2>& polygon);
  Vector2 SeamPoint(float y) const;
  float SeamTopHeight() const;
  float FlankX(float z, float y) const;
  float FlankXAtSeam(float y) const;
  void CutSeam();
  void AddSlats(float x0, float x1, float y0, float y1, int count);
  float InnerLampEdge() const;
  void CutUprightGrille();
  void CutLampBand();
  void CutGrille();
  void PressRoundLamp(Vector2 centre, float radius);
  void RaiseLamps();
  void CutHeadlamps();
  void AddRallyLamp(Vector3 centre, float radius);
  void CutFront();
  void CutTailLamps();
  void CutRear();
  void BuildDiffuser();
  Vector2 PlateHeights() const;  // lower and upper edge, as fractions of the rear face's height
  void WriteOnPlate();
  void CutSides();
  void CutIntake(float bottom, float top);
  void CutHood();
  void BuildDome(float front, float rear);
  void CutBoot();
  void CutBed();

  // Cabin
  std::vector<CabinColumn> CabinRing() const;
  void BuildCabin();
  void AddHalfBlock(Vector3 centre, Vector3 size, float bevel, Finish finish, CarPart part = CarPart::Body);
  void BuildInterior();
  void BuildEngineBay(float front, float rear, float frontHalfWidth, float rearHalfWidth);
  void BuildRoofScoop();
  void BuildFin();
  void BuildButtresses();
  void BuildLouvres();
  void BuildMirrors();

  // Fittings
  void AddSkirt(size_t from, size_t to, float depth, float thickness, float drop, Finish finish, CarPart part);
  std::pair<size_t, size_t> ColumnsBetween(float front, float rear) const;
  void BuildSkirts();
  Vector3 FlankPoint(size_t column, float height) const;
  void BuildNoseBlades();
  void BuildBumpers();
  void BuildSillTrim();
  void BuildSideScoop(float back);
  void AddBlade(float z, float span, float chord, Finish finish, const std::function<float(float)>& height);
  bool HasBoot() const;
  float WingZ() const, WingHalfWidth() const;    // z and half width available for a wing
  float WingBaseHeight(float x, float z) const;  // height of the surface below a wing
  void BuildDucktail();
  void BuildLip();
  void BuildWing();
  void BuildExhausts();
  void BuildCargo();

  // Boss truck
  void AddPlate(std::vector<Vector3> corners, Vector3 outward, Finish finish);
  void AddSpike(Vector3 base, Vector3 tip, float thickness, Finish finish);
  struct Casemate {
    // front, back: z; base, waist, top: heights; halfWidth: from base to waist; ridge: half width of the top
    float front, back, base = 0, waist = 0, top = 0, halfWidth = 0, ridge = 0;
  };
  Casemate MeasureCasemate() const;
  void BuildCasemate();
  void BuildBackDoors();
  void BuildFlanks();
  void BuildFace();
  void BuildLauncher(float back, float y);
  void BuildChimneys();
  void BuildRam();

  void AddMarker(const std::string& name, CarPart part, Vector3 position);
  void AddLampMarkers();
  Car AssembleCar();
};
}  // namespace content
