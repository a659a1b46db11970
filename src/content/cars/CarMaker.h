#pragma once
#include <string>
#include <vector>
#include "engine/core/Colour.h"
#include "engine/core/Mesh.h"

// Makes whole cars from numbers: no files, no OpenGL, the same car every time.
// Space of a car: x right, y up, z forward, in metres; origin on the ground, midway between the axles.
namespace content {

using namespace engine;

enum class CarClass { None = -1, Classic, Muscle, Street, Sport, Super, Hyper };

enum class Finish : uint8_t {
  Paint,
  Seam,  // between two panels: dark, but from afar as good as painted
  Plastic,
  Gap,
  Glass,
  Frit,  // the black edge of a window: it shines as the window does, so that no dotted line runs round it from afar
  Chrome,
  Carbon,
  Grille,
  LampHousing,
  LampLens,
  LampFront,
  LampRear,
  LampRed,  // the glass round it
  Indicator,
  Licence,
  Underbody,
  Tyre,
  WhiteWall,
  Enamel,  // white, of roofs that have a colour of their own
  Black,   // of roofs and bonnets
  Rim,
  RimEdge,
  RimDark,
  Disc,
  Caliper,
  Count
};

// Decals lie on these, whatever colour is below.
constexpr bool IsLacquer(Finish finish) { return finish == Finish::Paint || finish == Finish::Enamel || finish == Finish::Black; }

enum class CarPart : uint8_t { Body, DoorL, DoorR, Front, Side, Rear, Hood, Wing, Count };

// One finish of one part.
struct CarPiece {
  CarPart part = CarPart::Body;
  Finish finish = Finish::Paint;
  Owned<Mesh> mesh;  // paint and rims are white, to be tinted; the rest has its colours
  bool IsOfRim() const { return finish == Finish::Rim || finish == Finish::RimEdge; }
};

// Which parts a car is fitted with: numbers of their looks, see PartLooks.h.
struct PartStyles {
  static constexpr int own = -1;  // that it came with
  int front = own, side = own, rear = own, hood = own, wing = own;
};

// Where lights, flames and hinges belong; the left ones mirror the right ones.
struct Marker {
  std::string name;  // lampFront, lampRear, exhaust, doorHinge, hoodHinge, wingLeg; with R or L at the end when there are two
  CarPart part;
  Vector3 position;
};

struct Wheel {
  Vector3 centre;  // metres, as the rest
  float radius, width;
};

struct Car {
  std::vector<CarPiece> pieces;
  std::vector<CarPiece> tracks;  // of a tank, left and right: they run, and a unit of their texture is trackStep long
  std::vector<Marker> markers;
  std::vector<Wheel> wheels;  // front left, front right, rear left, rear right, then further axles
  int rimFamily = 0;
  bool whiteWalls = false;
  Colour paint, rimPaint;                   // that suit the car
  float length = 0, width = 0, height = 0;  // metres
  float middle = 0;                         // z of the middle of its length
};

constexpr int rimFamilyCount = 12;

constexpr float trackStep = .5f;  // m
// tier: 1 to 5; a higher tier sits lower and wears more aerodynamic parts.
Car MakeTank(const std::string& id);
Car MakeCar(const std::string& id, CarClass carClass, int tier, const PartStyles& styles = {});

// Wheel pieces: axis along y, outer face at +y, the tyre's outer radius is 0.5.
std::vector<CarPiece> MakeRim(int family, float leastEdge = 0);  // how wide its edge is at least
std::vector<CarPiece> MakeTyre(bool whiteWall = false);

// Adds a piece to a mesh. tint: of paint and rims; height: above the ground, of a wheel: what turns can't be darker on one side.
void AppendPiece(Mesh& whole, const CarPiece& piece, const Matrix4& place, Colour tint, bool lampsLit, float height = -1);

// One of a car's wheels, about its own middle.
Owned<Mesh> MakeWheel(const Car& car, size_t index);

// A whole car with its wheels in one mesh, as it stands on the road; steer: degrees to the right.
Owned<Mesh> MakeWholeCar(const Car& car, float steer = 0, bool lampsLit = false);

// What glows round a car that streams through the air; uv: once round, from before its nose to behind its tail.
Owned<Mesh> MakeOutline(const Car& car, Vector3 offset);

}  // namespace content
