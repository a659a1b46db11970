#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "engine/core/Color.h"
#include "engine/core/Mesh.h"

// Makes whole cars from numbers: no files, no OpenGL, the same car every time.
// Space of a car: x right, y up, z forward, in metres; origin on the ground, midway between the axles.
namespace content {

using namespace engine;  // everything in content/cars is made of the engine's meshes, vectors and colours

// ---- surfaces

// How a surface looks. Some finishes are also used for other parts that look alike, such as Disc for shafts and Grille for seats.
enum class Finish : uint8_t {
  Paint,
  Seam,  // dark line between two panels; belongs to the painted mesh
  Plastic,
  Gap,  // black inside of an opening
  Glass,
  Frit,  // black edge of a window; as shiny as the glass, so that no dotted line shows from afar
  Chrome,
  Carbon,
  Grille,
  LampHousing,
  LampLens,
  LampFront,
  LampRear,
  LampRed,  // glass round the rear lamp
  Indicator,
  Licence,
  Underbody,
  Tyre,
  WhiteWall,
  Enamel,  // white roofs
  Black,   // black roofs and bonnets
  Rim,
  RimEdge,
  RimDark,
  Disc,
  Caliper,
  Count
};

// Returns true for finishes that decals cover.
constexpr bool IsLacquer(Finish finish) { return finish == Finish::Paint || finish == Finish::Enamel || finish == Finish::Black; }
// Returns whether a finish belongs to the painted mesh, which has the mapping for decals.
constexpr bool IsPainted(Finish finish) { return IsLacquer(finish) || finish == Finish::Seam; }

// ---- the body

// Parts of a car. Players can replace all except the first three. Front and Rear are the bumpers, Side the skirts, Hood the bonnet.
enum class CarPart : uint8_t { Body, DoorL, DoorR, Front, Side, Rear, Hood, Wing, Count };

// All faces of a part that have the same finish.
struct CarPiece {
  CarPart part = CarPart::Body;
  Finish finish = Finish::Paint;
  Owned<Mesh> mesh;  // paint and rims are white, to be tinted; the other finishes have their final colours
  bool IsOfRim() const { return finish == Finish::Rim || finish == Finish::RimEdge; }
};

// A place on the car where the game puts something: lights, flames, hinges, wings, turrets.
struct Marker {
  // One of lampFront, lampRear, exhaust, doorHinge, hoodHinge, wingLeg and turret. Pairs have an R or L at the end of their names.
  std::string name;
  CarPart part;
  Vector3 position;
};

constexpr float wingHeightOnRoof = .45f;  // height of wings on a roof, relative to those on a boot

// ---- the wheels

// The patterns of rims; Wheels.cpp has their measures.
enum class RimFamily {
  FiveSpokes,
  TenSpokes,
  ForkedFive,
  Turbine,
  DeepFive,
  SixBlocks,
  Lattice,
  ThreeForks,
  SteelDisc,
  ManyFine,
  SweptForks,
  Wires,
  Count
};

enum class Sidewall { Black, White };  // colour of a tyre's side

struct Wheel {
  Vector3 center;
  float radius;  // m
  float width;   // m
};

// ---- the whole car

struct Car {
  std::vector<CarPiece> pieces;
  std::vector<Marker> markers;

  float length = 0;   // m
  float width = 0;    // m, with the mirrors
  float height = 0;   // m
  float centerZ = 0;  // z of the middle of its length

  // The first wheels of a car. From FurtherWheels on, there are a left and a right wheel for each further axle.
  enum WheelIndex { FrontLeft, FrontRight, RearLeft, RearRight, FurtherWheels };
  std::vector<Wheel> wheels;
  RimFamily rimFamily = RimFamily::FiveSpokes;
  Sidewall sidewall = Sidewall::Black;

  std::vector<CarPiece> tracks;            // moving tracks of a tank, left and right
  static constexpr float trackStep = .5f;  // m of a track after which its texture repeats

  Color paint;     // default colour
  Color rimPaint;  // default colour
};

// The same values as in eCarType, so that this header needs nothing from the game.
enum class CarClass { None = -1, Classic, Muscle, Street, Sport, Super, Hyper };

// The parts fitted to a car, as indices of their looks; see PartLooks.h.
struct PartStyles {
  static constexpr int original = -1;  // the car's original part
  int front = original;
  int side = original;
  int rear = original;
  int hood = original;
  int wing = original;
};

// Makes a car; CarMeshes.h puts its pieces together. Tanks only depend on their id.
//   id        of a row in car.tsv; any other text gives a random car, always the same one
//   carClass  None for trucks, vans and off-road cars; otherwise, it selects the looks of random cars
//   tier      1 to 5; cars of a higher tier sit lower
//   styles    parts that replace the original ones
Car MakeCar(const std::string& id, CarClass carClass, int tier, const PartStyles& styles = {});

}  // namespace content
