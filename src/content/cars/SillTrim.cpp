// Trim on the sill between the wheels, above the side skirt. Only the right half is built; SheetMetal::Mirror adds the left half.
#include <algorithm>
#include <cmath>
#include "content/cars/CarDetails.h"
#include "content/cars/Skirts.h"

namespace content {

// Adds an exhaust pipe that opens just ahead of the rear wheel. front, rear: z between which there is room
static void AddSillPipe(CarShell& shell, float front, float rear) {
  const Vector3 opening(shell.HalfWidth(rear + .2f) + .01f, shell.BottomHeight(rear) + .07f, rear + .1f);
  shell.sheet.AddPipe(opening, /*radius=*/.055f, /*length=*/(front - rear) * .78f, CarPart::Side);
}

static void AddSillBand(CarShell& shell, float front, float rear) {
  const Skirt band{.depth = .014f, .thickness = .12f, .drop = -.05f, .finish = Finish::Carbon};
  AddSkirt(shell, shell.ColumnsBetween(front - .06f, rear + .06f), band, CarPart::Side);
}

// Adds an upright triangle that rises towards the rear wheel.
static void AddSillFin(CarShell& shell, float rear) {
  constexpr float halfThickness = .007f, length = .62f, height = .26f;  // m
  const float x = shell.HalfWidth(rear + .2f) + shell.shape.skirt * .7f, z = rear + .02f;
  const float low = shell.BottomHeight(rear);
  const auto addFace = [&](float side) {
    shell.sheet.AddPlate({{x + side, low, z}, {x + side, low, z + length}, {x + side, low + height, z}}, {side, 0, 0},
        Finish::Carbon, CarPart::Side);
  };
  addFace(-halfThickness);
  addFace(halfThickness);
}

// ---- an air scoop

namespace {

struct ScoopSection {
  float progress;    // 0 at the scoop's rear end, 1 at its mouth
  float margin = 0;  // m by which the section is smaller than the scoop's outer surface
  float depth = 0;   // m by which the section lies behind its usual place
};

}  // namespace

// Returns points from the scoop's top to its foot. end: z of the scoop's rear end
static std::vector<Vector3> PointsOfScoop(const CarShell& shell, float end, const ScoopSection& section) {
  constexpr float length = .64f, maxHeight = .23f;  // m
  constexpr float lean = .35f;                      // m by which the mouth leans back for each metre of height
  constexpr float squareness = .6f;                 // exponent; 1 gives an ellipse
  constexpr int sides = 7;
  const auto [progress, margin, depth] = section;
  const float low = shell.BottomHeight(end) + .02f;
  const float z = end + length * progress, innerX = shell.HalfWidth(z) - .08f;
  const float width = .045f + .095f * std::sqrt(progress) - margin;
  const float height = maxHeight * (.3f + .7f * std::sqrt(progress)) - margin;

  std::vector<Vector3> points;
  for (int i = 0; i <= sides; i++) {
    const float angle = Pi / 2 * float(i) / sides;
    const float outward = width * std::pow(std::sin(angle), squareness);
    const float up = height * std::pow(std::max(std::cos(angle), 0.f), squareness);
    points.push_back({innerX + outward, low + up, z - lean * up * progress - depth});
  }
  points.push_back({innerX, low, z - depth});
  return points;
}

// Adds a rounded air scoop, which opens forwards and sinks into the flank ahead of the rear wheel.
static void AddSillScoop(CarShell& shell, float rear) {
  constexpr float wall = .016f, mouthDepth = .09f;  // m
  const auto pointsOf = [&](const ScoopSection& section) { return PointsOfScoop(shell, rear + .04f, section); };
  SheetMetal::Lines outside;
  for (float progress : {1.f, .8f, .6f, .4f, .2f, .08f, 0.f}) outside.push_back(pointsOf({.progress = progress}));
  const std::vector<Vector3> innerEdge = pointsOf({.progress = 1, .margin = wall});
  const std::vector<Vector3> innerEnd = pointsOf({.progress = 1, .margin = wall, .depth = mouthDepth});

  shell.sheet.AddLoft(outside, Finish::Paint, CarPart::Side, Crease{50});
  shell.sheet.AddLoft({innerEdge, outside.front()}, Finish::Paint, CarPart::Side);
  shell.sheet.AddLoft({innerEnd, innerEdge}, Finish::Gap, CarPart::Side);
  shell.sheet.AddPlate(innerEnd, Vector3Forward, Finish::Gap, CarPart::Side);
}

void AddSillTrim(CarShell& shell) {
  const float front = shell.BehindFrontArch(clearOfArch), rear = shell.AheadOfRearArch(clearOfArch);
  switch (shell.shape.sillTrim) {
    case SillTrim::None: break;
    case SillTrim::Pipe: AddSillPipe(shell, front, rear); break;
    case SillTrim::Band: AddSillBand(shell, front, rear); break;
    case SillTrim::Fin: AddSillFin(shell, rear); break;
    case SillTrim::Scoop: AddSillScoop(shell, rear); break;
  }
}

}  // namespace content
