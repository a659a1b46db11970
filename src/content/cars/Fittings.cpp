// Solid pieces that are set on the finished shell.
#include <algorithm>
#include <cmath>
#include "content/cars/CarDetails.h"

namespace content {
namespace {

struct Skirt {  // m
  float depth;  // how far it stands out
  float thickness;
  float drop;  // how far it lies below the edge
};

class Fittings : public CarDetails {
 public:
  using CarDetails::CarDetails;
  void BuildCargo();
  void BuildSkirts();
  void BuildSillTrim();
  void BuildBumpers();
  void BuildExhausts();

 private:
  void AddSkirt(size_t from, size_t to, const Skirt& skirt, Finish finish, CarPart part);
  void BuildNoseBlades();
  void BuildSideScoop(float back);
};

}  // namespace

void Fittings::BuildCargo() {
  if (shape.cargo == Cargo::None || shape.cargo == Cargo::Casemate) return;
  float from = shape.deckStart - 0.25f;
  float to = shell.tail + 0.05f;
  float base = shell.DeckHeight(0, (from + to) * 0.5f);
  float top = shape.height + 0.25f;
  float length = from - to;
  float middleZ = (from + to) * 0.5f;
  if (shape.cargo == Cargo::Box) {
    sheet.AddHalfBlock({0, (base + top) * 0.5f, middleZ}, {shape.width * 1.02f, top - base, length}, 0.05f, Finish::Paint);
    for (int i = 1; i < 7; i++)  // ribs
      sheet.AddHalfBlock({0, (base + top) * 0.5f, to + length * i / 7}, {shape.width * 1.02f + 0.05f, top - base - 0.12f, 0.05f},
          0.01f, Finish::Plastic);
    return;
  }
  std::vector<std::vector<Vector3>> rings;
  float radius = (top - base) * 0.5f;
  const float along[] = {0, .012f, .04f, .96f, .988f, 1}, size[] = {0, .75f, 1, 1, .75f, 0};
  for (int k = 0; k < 6; k++) {
    std::vector<Vector3> ring;
    for (int i = 0; i <= 12; i++) {
      float angle = Pi * i / 12;
      ring.push_back({std::sin(angle) * shell.maxHalfWidth * 1.02f * size[k], base + radius + std::cos(angle) * radius * size[k],
          LerpUnclamped(from, to, along[k])});
    }
    rings.push_back(ring);
  }
  sheet.AddLoft(rings, Finish::Chrome);
}

// A shelf along the lower edge between two columns of the outline.
void Fittings::AddSkirt(size_t from, size_t to, const Skirt& skirt, Finish finish, CarPart part) {
  const auto [depth, thickness, drop] = skirt;
  std::vector<std::vector<Vector3>> rings;
  for (size_t i = from; i <= to; i++) {
    Vector2 p = shell.outline[i], normal = shell.outlineNormals[i];
    float y = shell.BottomHeight(p.y) - drop, depthScale = 1;
    // Its ends taper off, except in the car's middle.
    if (i == from && i != 0) depthScale = 0.3f;
    if (i == to && i + 1 != shell.outline.size()) depthScale = 0.3f;
    auto pointAt = [&](float distance, float height) {
      Vector2 point = p + normal * distance;
      return Vector3(i == 0 || i + 1 == shell.outline.size() ? 0 : std::max(point.x, 0.0f), y + height, point.y);
    };
    rings.push_back({pointAt(-0.12f, thickness + 0.015f), pointAt(depth * depthScale - 0.01f, thickness),
        pointAt(depth * depthScale, thickness * 0.5f), pointAt(depth * depthScale - 0.01f, 0), pointAt(-0.14f, 0)});
  }
  sheet.AddLoft(rings, finish, part);
}

void Fittings::BuildSkirts() {
  // Skirts end clear of the wheel arches, 1.12 radii from the axles.
  const size_t frontEnd = shell.ColumnsBetween(shell.nose, shell.frontAxle + shape.wheelRadius * 1.12f).second;
  const auto [sideFrom, sideTo] =
      shell.ColumnsBetween(shell.frontAxle - shape.wheelRadius * 1.12f, shell.rearAxle + shell.rearRadius * 1.12f);
  constexpr Finish finish = Finish::Underbody;  // shiny skirts look torn in small pictures
  bool isSporty = shape.side == SideLine::Modern || shape.side == SideLine::Wasp;
  if (shape.noseTrim == NoseTrim::Splitter)
    AddSkirt(0, frontEnd, {.depth = .085f, .thickness = .022f, .drop = 0}, finish, CarPart::Front);
  else
    AddSkirt(0, frontEnd, {.depth = isSporty ? shape.lip : shape.lip - 0.045f, .thickness = 0.022f, .drop = 0.012f}, finish,
        CarPart::Front);
  if (shape.noseTrim == NoseTrim::Blades) BuildNoseBlades();
  if (isSporty || shape.skirt > 0.02f)
    AddSkirt(sideFrom, sideTo, {.depth = shape.skirt, .thickness = 0.03f, .drop = 0.01f}, finish, CarPart::Side);
}

// Two blades at each corner of the nose, which rise and widen towards the wheel.
void Fittings::BuildNoseBlades() {
  constexpr size_t from = 5;  // of the outline
  const size_t to = shell.ColumnsBetween(shell.nose, shell.frontAxle + shape.wheelRadius * 1.12f).second;
  for (float heightFraction : {.20f, .38f}) {
    std::vector<std::vector<Vector3>> rings;
    for (size_t i = from; i <= to; i++) {
      const float progress = float(i - from) / float(std::max<size_t>(to - from, 1)),
                  y = shell.PointOnFace(Face::Front, 0, heightFraction).y + .05f * progress;
      const Vector3 base = shell.FlankPoint(i, y), outward(shell.outlineNormals[i].x, 0, shell.outlineNormals[i].y);
      const float width = .02f + .055f * progress;
      const Vector3 up(0, .012f, 0);
      rings.push_back({base - outward * .03f + up, base + outward * width + up, base + outward * width, base - outward * .03f});
    }
    sheet.AddLoft(rings, Finish::Carbon, CarPart::Front);
  }
}

// Trim beside the skirts, on the flank between the wheels.
void Fittings::BuildSillTrim() {
  const float front = shell.frontAxle - shape.wheelRadius * 1.12f, rear = shell.rearAxle + shell.rearRadius * 1.12f,
              low = shell.BottomHeight(rear);
  switch (shape.sillTrim) {
    case SillTrim::None: break;
    case SillTrim::Pipe:
      sheet.AddPipe({shell.HalfWidth(rear + .2f) + .01f, low + .07f, rear + .1f}, .055f, (front - rear) * .78f, CarPart::Side);
      break;
    case SillTrim::Band: {
      const auto [from, to] = shell.ColumnsBetween(front - .06f, rear + .06f);
      AddSkirt(from, to, {.depth = .014f, .thickness = .12f, .drop = -.05f}, Finish::Carbon, CarPart::Side);
      break;
    }
    case SillTrim::Fin: {  // it rises towards the rear wheel
      const float x = shell.HalfWidth(rear + .2f) + shape.skirt * .7f, z = rear + .02f;
      for (float side : {-.007f, .007f})
        sheet.AddPlate({{x + side, low, z}, {x + side, low, z + .62f}, {x + side, low + .26f, z}}, {side, 0, 0}, Finish::Carbon,
            CarPart::Side);
      break;
    }
    case SillTrim::Scoop: BuildSideScoop(rear + .04f); break;
  }
}

// A rounded air scoop above the skirt, which sinks into the flank ahead of the rear wheel.
void Fittings::BuildSideScoop(float back) {
  constexpr float length = .64f, maxHeight = .23f, lean = .35f;  // lean: how far its upper edge lies back, by its height
  constexpr int sides = 7;
  const float low = shell.BottomHeight(back) + .02f;
  const auto ring = [&](float t, float margin, float inward) {  // t: 0 at its end, 1 at its mouth
    const float z = back + length * t, innerX = shell.HalfWidth(z) - .08f, width = .045f + .095f * std::sqrt(t) - margin,
                height = maxHeight * (.3f + .7f * std::sqrt(t));
    std::vector<Vector3> points;
    for (int i = 0; i <= sides; i++) {  // from its top to its foot
      const float angle = Pi / 2 * float(i) / sides, rise = (height - margin) * std::pow(std::max(std::cos(angle), 0.f), .6f);
      points.push_back({innerX + width * std::pow(std::sin(angle), .6f), low + rise, z - lean * rise * t - inward});
    }
    points.push_back({innerX, low, z - inward});
    return points;
  };
  std::vector<std::vector<Vector3>> rings;
  for (float t : {1.f, .8f, .6f, .4f, .2f, .08f, 0.f}) rings.push_back(ring(t, 0, 0));
  const std::vector<Vector3> innerEdge = ring(1, .016f, 0), innerEnd = ring(1, .016f, .09f);
  sheet.AddLoft(rings, Finish::Paint, CarPart::Side, Crease{50});
  sheet.AddLoft({innerEdge, rings.front()}, Finish::Paint, CarPart::Side);
  sheet.AddLoft({innerEnd, innerEdge}, Finish::Gap, CarPart::Side);
  sheet.AddPlate(innerEnd, Vector3Forward, Finish::Gap, CarPart::Side);
}

// Old cars carry their bumpers in front of the body: a bar that follows the outline.
void Fittings::BuildBumpers() {
  if (shape.bumper == Bumper::None) return;
  Finish finish = shape.bumper == Bumper::Chrome ? Finish::Chrome : Finish::Plastic;
  for (int rear = 0; rear < 2; rear++) {
    std::vector<std::vector<Vector3>> rings;
    float z = rear ? shell.tail : shell.nose,
          low = LerpUnclamped(shell.BottomHeight(z), shell.DeckHeight(0, z), rear ? .22f : .24f), high = low + shape.bumperHeight;
    for (size_t k = 0; k < shell.outline.size(); k++) {
      size_t i = rear ? shell.outline.size() - 1 - k : k;
      if (std::abs(shell.outline[i].y - z) > 0.34f) break;
      auto pointAt = [&](float distance, float y) {
        Vector2 p = shell.InsetOutline(i, -distance * 0.8f, -distance, -distance);
        return Vector3(p.x, y, p.y);
      };
      float h = high - low;
      rings.push_back({pointAt(-0.03f, high), pointAt(0.035f, high), pointAt(0.052f, high - h * .22f),
          pointAt(0.052f, low + h * .3f), pointAt(0.035f, low), pointAt(-0.03f, low)});
    }
    if (rear) std::reverse(rings.begin(), rings.end());
    sheet.AddLoft(rings, finish, rear ? CarPart::Rear : CarPart::Front);
  }
}

void Fittings::BuildExhausts() {
  const bool isMiddle = shape.exhausts == ExhaustLayout::Middle, isLarge = shape.exhausts == ExhaustLayout::Large;
  const float radius = isLarge ? .068f : .05f;
  for (int pair = 0; pair < (shape.exhausts == ExhaustLayout::Quad ? 2 : 1); pair++) {
    const float fraction = isMiddle ? .07f : 0.52f - 0.12f * float(pair);
    const float x = shell.maxHalfWidth * fraction, y = shell.BottomHeight(shell.tail) + .048f + (radius - .042f) * .7f;
    size_t column = shell.outline.size() - 1;
    while (column > 0 && shell.outline[column].x < x) column--;
    const Vector3 position(
        x, y, std::min(shell.tail + .065f, shell.FlankPoint(column, y).z));  // sticks out even if the tail stands upright
    sheet.AddPipe(position, radius, 0.12f, CarPart::Rear);
    shell.AddMarker("exhaust", CarPart::Rear, position);
  }
}

void AddCargo(CarShell& shell) { Fittings(shell).BuildCargo(); }
void AddTrim(CarShell& shell) {
  Fittings fittings(shell);
  fittings.BuildSkirts();
  fittings.BuildSillTrim();
  fittings.BuildBumpers();
}
void AddExhausts(CarShell& shell) { Fittings(shell).BuildExhausts(); }

}  // namespace content
