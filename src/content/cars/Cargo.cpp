// The load of a truck, which stands on the deck behind the cab. SheetMetal::Mirror adds its left half.
#include <cmath>
#include "content/cars/CarDetails.h"

namespace content {
namespace {

constexpr float cargoWidth = 1.02f;  // width of the load, relative to the cab

struct Load {
  float front, back;  // z
  float bottom, top;  // heights
  float Length() const { return front - back; }
};

}  // namespace

// Adds a box with ribs.
static void AddCargoBox(CarShell& shell, const Load& load) {
  constexpr int ribs = 6;
  const float middleY = (load.bottom + load.top) * .5f;
  const Vector3 size(shell.shape.width * cargoWidth, load.top - load.bottom, load.Length());
  shell.sheet.AddHalfBlock({0, middleY, (load.front + load.back) * .5f}, size, /*bevel=*/.05f, Finish::Paint);

  const Vector3 ribSize(size.x + .05f, size.y - .12f, .05f);
  for (int i = 1; i <= ribs; i++) {
    const float z = load.back + load.Length() * i / (ribs + 1);
    shell.sheet.AddHalfBlock({0, middleY, z}, ribSize, /*bevel=*/.01f, Finish::Plastic);
  }
}

// Adds a lying cylinder with rounded ends.
static void AddCargoTank(CarShell& shell, const Load& load) {
  constexpr int sides = 12;  // number of flat faces round the tank's right half
  struct Section {
    float position;  // 0 at the front, 1 at the back
    float size;      // relative to the largest section
  };
  constexpr Section sections[] = {{0, 0}, {.012f, .75f}, {.04f, 1}, {.96f, 1}, {.988f, .75f}, {1, 0}};
  const float radius = (load.top - load.bottom) * .5f;

  SheetMetal::Lines rings;
  for (const Section& section : sections) {
    const float z = LerpUnclamped(load.front, load.back, section.position);
    std::vector<Vector3> ring;
    for (int i = 0; i <= sides; i++) {  // from the top over the right side to the bottom
      const float angle = Pi * i / sides;
      const float x = std::sin(angle) * shell.maxHalfWidth * cargoWidth * section.size;
      const float y = load.bottom + radius + std::cos(angle) * radius * section.size;
      ring.push_back({x, y, z});
    }
    rings.push_back(ring);
  }
  shell.sheet.AddLoft(rings, Finish::Chrome);
}

void AddCargo(CarShell& shell) {
  const CarShape& shape = shell.shape;
  if (shape.cargo != Cargo::Box && shape.cargo != Cargo::Tank) return;
  Load load{.front = shape.deckStart - .25f, .back = shell.tail + .05f, .top = shape.height + .25f};
  load.bottom = shell.DeckHeight(0, (load.front + load.back) * .5f);
  if (shape.cargo == Cargo::Box) AddCargoBox(shell, load);
  else AddCargoTank(shell, load);
}

}  // namespace content
