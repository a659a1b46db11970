#pragma once

#include "content/cars/CarShape.h"
#include "content/cars/SheetMetal.h"
#include "engine/core/Hermite.h"

namespace content {
// Smooth curve through six heights or widths that never swings past its keys.
struct Profile6 {
  std::array<float, 6> at, value;  // `at` falls from nose to tail

  float operator()(float z) const {
    if (z >= at[0]) return value[0];
    if (z <= at[5]) return value[5];
    int i = 0;
    while (z < at[i + 1]) i++;
    const float length = at[i] - at[i + 1];
    return Hermite(value[i], Slope(i) * length, value[i + 1], Slope(i + 1) * length, (at[i] - z) / length);
  }

  float Slope(int i) const {
    auto step = [&](int k) { return (value[k + 1] - value[k]) / (at[k] - at[k + 1]); };
    if (i == 0) return step(0);
    if (i == 5) return step(4);
    float a = step(i - 1), b = step(i);
    return a * b <= 0 ? 0 : 2 * a * b / (a + b);
  }
};

std::vector<Vector2> Circle(Vector2 centre, float radius, int sides);

// Builds one car: a shell and a cabin as sheets, then every detail cut into them or set on them. Works on the right half; all sizes
// come from the CarShape.
class Builder {
 public:
  Builder(const CarShape& carShape, const PartStyles& partStyles);
  Car Build();
  Car BuildTrim();          // additional armour and spikes of the boss's truck
  Vector3 Chimney() const;  // opening of the right chimney

 private:
  struct Axle {
    float z, radius;
  };
  enum CabinCell : uint8_t { Pillar, Rubber, Pane, Post };
  struct CabinColumn {
    Vector3 foot, head;  // next: material between this column and the following one
    CabinCell next;
  };
  static constexpr int wallRows = 10;         // points of a shell column below the deck
  static constexpr size_t cornerColumns = 9;  // outline points from the middle of each end to the start of the flank
  static constexpr size_t endColumns = 5;     // columns of each end that share one strip of deck

  CarShape s;
  SheetMetal sheet;
  Profile6 shoulder, middle, plan;
  std::vector<Marker> markers;
  std::vector<Axle> axles;  // front, rear, then further ones
  float frontAxle, rearAxle, nose, tail, half, rearRadius;
  std::vector<Vector2> outline, outlineNormals;  // plan view (x, z) of the right half, nose to tail

  // Shell
  float HalfWidth(float z) const;
  float Deck(float x, float z) const;
  Vector3 DeckNormal(float x, float z) const;
  float Low(float z) const;
  float InnerTyreX() const;  // x of the rear tyres' inner side
  float BumperCutHeight(Vector2 at) const;
  void MakeOutline();
  Vector2 InsetOutline(size_t i, float side, float front, float rear) const;
  float FlaredWidth(float x, float z, float y, float share) const;
  std::vector<Vector3> ShellColumn(size_t i) const;
  void BuildShell();
  void Stitch(const std::vector<Vector3>& a, const std::vector<Vector3>& b, bool turn, uint8_t fold);
  void SmoothDeck(const std::vector<std::vector<Vector3>>& columns);
  void BuildFloor();
  void BuildUnderside();
  void CutArches();

  // Panels
  Vector2 PointOnFace(bool rear, float x, float y) const;
  void Press(bool rear, const std::vector<Vector2>& shape, Finish m, float depth, Finish wall = Finish::Gap);
  void PressRound(bool rear, Vector2 at, float radius, Finish m, float depth, Finish wall = Finish::Gap);
  void AssignPart(CarPart part, const std::vector<Vector2>& shape);
  Vector2 Seam(float y) const;
  float SeamTop() const;
  float WidthAt(float z, float y) const;
  float WidthAtSeam(float y) const;
  void CutSeam();
  void AddSlats(float x0, float x1, float y0, float y1, int count);
  float LampEdge() const;
  void CutUprightGrille();
  void CutBand();
  void CutGrille();
  void PressRoundLamp(Vector2 at, float radius);
  void RaiseLamps();
  void CutHeadlamps();
  void AddRallyLamp(Vector3 at, float radius);
  void CutFront();
  void CutTailLamps();
  void CutRear();
  void BuildDiffuser();
  Vector2 PlateHeights() const;  // lower and upper edge, as shares of the rear face's height
  void WriteOnPlate();
  void CutSides();
  void CutIntake(float low, float high);
  void CutHood();
  void BuildDome(float front, float rear);
  void CutBoot();
  void CutBed();

  // Cabin
  std::vector<CabinColumn> CabinRing() const;
  void BuildCabin();
  void AddHalfBlock(Vector3 centre, Vector3 size, float bevel, Finish m, CarPart part = CarPart::Body);
  void BuildInside();
  void BuildBay(float front, float rear, float frontHalf, float rearHalf);
  void BuildRoofScoop();
  void BuildFin();
  void BuildSails();
  void BuildLouvres();
  void BuildMirrors();

  // Fittings
  void AddSkirt(size_t from, size_t to, float out, float thickness, float drop, Finish m, CarPart part);
  std::pair<size_t, size_t> ColumnsBetween(float front, float rear) const;
  void BuildSkirts();
  Vector3 PointOnFlank(size_t column, float height) const;
  void BuildNoseBlades();
  void BuildBumpers();
  void BuildSillTrim();
  void BuildSideScoop(float back);
  void AddBlade(float z, float span, float chord, Finish m, const std::function<float(float)>& height);
  bool HasBoot() const;
  float WingZ() const, WingHalfWidth() const;    // z and half width available for a wing
  float WingBaseHeight(float x, float z) const;  // height of the surface below a wing
  void BuildDucktail();
  void BuildLip();
  void BuildWing();
  void BuildExhausts();
  void BuildCargo();

  // Boss truck
  void Plate(std::vector<Vector3> corners, Vector3 out, Finish m);
  void AddSpike(Vector3 foot, Vector3 tip, float thickness, Finish m);
  struct Casemate {
    float front, back, base = 0, waist = 0, top = 0, halfWidth = 0, ridge = 0;  // z, heights, half widths
  };
  Casemate MeasureCasemate() const;
  void BuildCasemate();
  void BuildBackDoors();
  void BuildFlanks();
  void BuildFace();
  void BuildLauncher(float back, float y);
  void BuildChimneys();
  void BuildRam();

  void Mark(const std::string& name, CarPart part, Vector3 right);
  void MarkLamps();
  Car AssembleCar();
};
}  // namespace content
