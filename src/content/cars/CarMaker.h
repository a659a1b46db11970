#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <vector>
#include "engine/core/Color.h"
#include "engine/core/Mesh.h"

// Makes whole cars from numbers: no files, no OpenGL, the same car every time.
// Space of a car: x right, y up, z forward, in metres; origin on the ground, midway between the axles.
namespace content {

using namespace engine;

enum class CarClass { None = -1, Classic, Muscle, Street, Sport, Super, Hyper };  // values of eCarType

// How a surface looks. Some also serve other things of the same look, such as Disc for shafts and Grille for seats.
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

// Returns true for finishes that decals cover.
constexpr bool IsLacquer(Finish finish) { return finish == Finish::Paint || finish == Finish::Enamel || finish == Finish::Black; }
// Returns whether a finish belongs to the painted mesh, which has the mapping for decals.
constexpr bool IsPainted(Finish finish) { return IsLacquer(finish) || finish == Finish::Seam; }

// Parts of a car. Players can replace all except the first three. Front and Rear are the bumpers, Side the skirts, Hood the bonnet.
enum class CarPart : uint8_t { Body, DoorL, DoorR, Front, Side, Rear, Hood, Wing, Count };

// One finish of one part.
struct CarPiece {
  CarPart part = CarPart::Body;
  Finish finish = Finish::Paint;
  Owned<Mesh> mesh;  // paint and rims are white, to be tinted; the rest has its colours
  bool IsOfRim() const { return finish == Finish::Rim || finish == Finish::RimEdge; }
};

// The parts fitted to a car, as indices of their looks; see PartLooks.h.
struct PartStyles {
  static constexpr int original = -1;  // the car's original part
  int front = original;
  int side = original;
  int rear = original;
  int hood = original;
  int wing = original;
};

// Positions of lights, exhaust flames and hinges; those on the left mirror the right ones.
struct Marker {
  // One of lampFront, lampRear, exhaust, doorHinge, hoodHinge, wingLeg and turret; with R or L at the end when there are two
  std::string name;
  CarPart part;
  Vector3 position;
};

struct Wheel {
  Vector3 centre;  // all in metres
  float radius;
  float width;
};

struct Car {
  std::vector<CarPiece> pieces;
  std::vector<CarPiece> tracks;  // moving tracks of a tank, left and right; one unit of their texture is trackStep long
  std::vector<Marker> markers;
  enum WheelIndex { FrontLeft, FrontRight, RearLeft, RearRight, FurtherWheels };
  std::vector<Wheel> wheels;  // wheels in the order of WheelIndex, then those of further axles, the left one of each first
  RimFamily rimFamily = RimFamily::FiveSpokes;
  bool whiteWalls = false;
  Color paint, rimPaint;                    // default colours
  float length = 0, width = 0, height = 0;  // metres
  float centreZ = 0;                        // z of the middle of its length
};

// tier: 1 to 5; cars of a higher tier sit lower. Class and tier don't matter for tanks.
Car MakeCar(const std::string& id, CarClass carClass, int tier, const PartStyles& styles = {});

// ---- tanks: Tanks.cpp

inline bool IsTank(const std::string& id) { return id.find("Treaded") != id.npos; }
Car MakeTank(const std::string& id);
constexpr float trackStep = .5f;  // m

// ---- wheels: Wheels.cpp. Their axis runs along y, with the outer face at +y. The tyre's diameter is 1.

constexpr float modelTyreWidth = .4f;
std::vector<CarPiece> MakeRim(RimFamily family, float minEdge = 0);  // minEdge: minimum width of the outer edge
std::vector<CarPiece> MakeTyre(bool whiteWall = false);

// ---- meshes: CarPieces.cpp

enum class Lamps { Off, On };

// Adds a piece to a mesh. tint: colour of paint and rims. height: m above the ground, for shading; by default each corner has its
// own. A wheel has one height for all corners, since a rotating wheel can't be darker on one side.
void AppendPiece(
    Mesh& target, const CarPiece& piece, const Matrix4& transform, Color tint, Lamps lamps, std::optional<float> height = {});

// Makes one of a car's wheels, centred on the origin.
Owned<Mesh> MakeWheel(const Car& car, size_t index);

// Returns a whole car with its wheels in one mesh, as it stands on the road; steer: degrees to the right.
Owned<Mesh> MakeWholeCar(const Car& car, float steer = 0, Lamps lamps = Lamps::Off);

// Makes the shell of glowing air round a fast car (AirShell.cpp). uv: round the car, and from ahead of the nose to behind the tail.
// offset: from the space of the car to that of the mesh
Owned<Mesh> MakeAirShell(const Car& car, Vector3 offset);

}  // namespace content
