// Solid pieces that are set on the finished shell: cargo, skirts, bumpers, exhaust pipes. Their measures are in m, and were chosen
// for the look of the cars.
#include <algorithm>
#include <cmath>
#include "content/cars/CarDetails.h"

namespace content {
namespace {

constexpr float clearOfArch = 1.12f;  // distance of trim from the axle, relative to the wheel's radius
constexpr float cargoWidth = 1.02f;   // width of a truck's load, relative to its cab

// The load of a truck, between its cab and its tail.
struct Load {
  float front, back;  // z
  float bottom, top;  // heights
  float Length() const { return front - back; }
};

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
  void BuildBox(const Load& load);
  void BuildTank(const Load& load);
  void AddSkirt(CarMeasures::ColumnRange columns, const Skirt& skirt, Finish finish, CarPart part);
  CarMeasures::ColumnRange NoseColumns() const;  // columns from the middle of the nose to the front wheel
  void BuildNoseBlades();
  void BuildSideFin(float back, float low);
  void BuildSideScoop(float back);
};

}  // namespace

void Fittings::BuildCargo() {
  if (shape.cargo == Cargo::None || shape.cargo == Cargo::Casemate) return;  // WarRig.cpp builds casemates
  Load load{.front = shape.deckStart - .25f, .back = shell.tail + .05f, .top = shape.height + .25f};
  load.bottom = shell.DeckHeight(0, (load.front + load.back) * .5f);
  if (shape.cargo == Cargo::Box) BuildBox(load);
  else BuildTank(load);
}

// Builds a box with ribs.
void Fittings::BuildBox(const Load& load) {
  constexpr int ribs = 6;
  const float middleY = (load.bottom + load.top) * .5f;
  const Vector3 size(shape.width * cargoWidth, load.top - load.bottom, load.Length());
  const Vector3 ribSize(size.x + .05f, size.y - .12f, .05f);
  sheet.AddHalfBlock({0, middleY, (load.front + load.back) * .5f}, size, .05f, Finish::Paint);
  for (int i = 1; i <= ribs; i++)
    sheet.AddHalfBlock({0, middleY, load.back + load.Length() * i / (ribs + 1)}, ribSize, .01f, Finish::Plastic);
}

// Builds a lying cylinder with rounded ends.
void Fittings::BuildTank(const Load& load) {
  constexpr int sides = 12;  // number of flat faces round the tank's right half
  struct Section {
    float position;  // 0 at the front, 1 at the back
    float size;      // size relative to the largest section
  };
  const float radius = (load.top - load.bottom) * .5f;
  SheetMetal::Lines rings;
  for (const Section& section :
      std::initializer_list<Section>{{0, 0}, {.012f, .75f}, {.04f, 1}, {.96f, 1}, {.988f, .75f}, {1, 0}}) {
    std::vector<Vector3> ring;
    for (int i = 0; i <= sides; i++) {
      const float angle = Pi * i / sides;
      ring.push_back({std::sin(angle) * shell.maxHalfWidth * cargoWidth * section.size,
          load.bottom + radius + std::cos(angle) * radius * section.size, LerpUnclamped(load.front, load.back, section.position)});
    }
    rings.push_back(ring);
  }
  sheet.AddLoft(rings, Finish::Chrome);
}

CarMeasures::ColumnRange Fittings::NoseColumns() const {
  return {0, shell.ColumnsBetween(shell.nose, shell.AheadOfFrontArch(clearOfArch)).last};
}

// Adds a shelf along the lower edge between two columns of the outline.
void Fittings::AddSkirt(CarMeasures::ColumnRange columns, const Skirt& skirt, Finish finish, CarPart part) {
  const auto [depth, thickness, drop] = skirt;
  SheetMetal::Lines rings;
  for (size_t i = columns.first; i <= columns.last; i++) {
    const Vector2 p = shell.outline[i], normal = shell.outlineNormals[i];
    const float y = shell.BottomHeight(p.y) - drop;
    const bool isInMiddle = i == 0 || i + 1 == shell.outline.size();
    const bool isEnd = (i == columns.first || i == columns.last) && !isInMiddle;
    const float reach = depth * (isEnd ? .3f : 1);  // its ends taper off
    const auto pointAt = [&](float distance, float height) {
      const Vector2 point = p + normal * distance;
      const float x = std::max(point.x, .0f);  // near the car's middle, moving inwards would lead to its other side
      return Vector3(isInMiddle ? 0 : x, y + height, point.y);
    };
    // The points lead from an upper edge inside the car's skin, over a bevelled outer edge, to a lower edge below the car.
    constexpr float bevel = .01f, upperSunkIn = .12f, lowerSunkIn = .14f, slope = .015f;  // m
    rings.push_back({pointAt(-upperSunkIn, thickness + slope), pointAt(reach - bevel, thickness), pointAt(reach, thickness * .5f),
        pointAt(reach - bevel, 0), pointAt(-lowerSunkIn, 0)});
  }
  sheet.AddLoft(rings, finish, part);
}

void Fittings::BuildSkirts() {
  constexpr Finish finish = Finish::Underbody;  // shiny skirts look torn in small pictures
  // How far the lip below the nose stands out, in m. A plain one ends behind the body's edge, and only closes the gap to the floor.
  constexpr float sportyLip = .035f, plainLip = sportyLip - .045f;
  const bool isSporty = shape.side == SideLine::Modern || shape.side == SideLine::Wasp;
  const Skirt splitter{.depth = .085f, .thickness = .022f, .drop = 0};
  const Skirt lip{.depth = isSporty ? sportyLip : plainLip, .thickness = .022f, .drop = .012f};
  AddSkirt(NoseColumns(), shape.noseTrim == NoseTrim::Splitter ? splitter : lip, finish, CarPart::Front);
  if (shape.noseTrim == NoseTrim::Blades) BuildNoseBlades();

  const bool hasSideSkirt = isSporty || shape.skirt > .02f;
  if (hasSideSkirt)
    AddSkirt(shell.ColumnsBetween(shell.BehindFrontArch(clearOfArch), shell.AheadOfRearArch(clearOfArch)),
        {.depth = shape.skirt, .thickness = .03f, .drop = .01f}, finish, CarPart::Side);
}

// Builds two blades at each corner of the nose, which rise and widen towards the wheel.
void Fittings::BuildNoseBlades() {
  constexpr size_t from = 5;      // the blades begin at this point of the car's outline, beside the grille
  constexpr float sunkIn = .03f;  // how far they reach into the skin
  const size_t to = NoseColumns().last;
  for (float heightFraction : {.20f, .38f}) {
    SheetMetal::Lines rings;
    for (size_t i = from; i <= to; i++) {
      const float progress = float(i - from) / float(std::max<size_t>(to - from, 1));
      const float y = shell.PointOnFace(Face::Front, 0, heightFraction).y + .05f * progress;
      const Vector3 base = shell.FlankPoint(i, y), outward(shell.outlineNormals[i].x, 0, shell.outlineNormals[i].y);
      const float width = .02f + .055f * progress;
      const Vector3 up(0, .012f, 0);
      rings.push_back({base - outward * sunkIn + up, base + outward * width + up, base + outward * width, base - outward * sunkIn});
    }
    sheet.AddLoft(rings, Finish::Carbon, CarPart::Front);
  }
}

// Builds trim beside the skirts, on the flank between the wheels.
void Fittings::BuildSillTrim() {
  const float front = shell.BehindFrontArch(clearOfArch), rear = shell.AheadOfRearArch(clearOfArch);
  const float low = shell.BottomHeight(rear);
  switch (shape.sillTrim) {
    case SillTrim::None: break;
    case SillTrim::Pipe: {  // the pipe ends just ahead of the rear wheel
      const Vector3 end(shell.HalfWidth(rear + .2f) + .01f, low + .07f, rear + .1f);
      sheet.AddPipe(end, .055f, (front - rear) * .78f, CarPart::Side);
      break;
    }
    case SillTrim::Band:
      AddSkirt(shell.ColumnsBetween(front - .06f, rear + .06f), {.depth = .014f, .thickness = .12f, .drop = -.05f}, Finish::Carbon,
          CarPart::Side);
      break;
    case SillTrim::Fin: BuildSideFin(rear, low); break;
    case SillTrim::Scoop: BuildSideScoop(rear + .04f); break;
  }
}

// Adds a fin: an upright triangle that rises towards the rear wheel.
void Fittings::BuildSideFin(float back, float low) {
  constexpr float halfThickness = .007f, length = .62f, height = .26f;  // m
  const float x = shell.HalfWidth(back + .2f) + shape.skirt * .7f, z = back + .02f;
  for (float side : {-halfThickness, halfThickness})
    sheet.AddPlate({{x + side, low, z}, {x + side, low, z + length}, {x + side, low + height, z}}, {side, 0, 0}, Finish::Carbon,
        CarPart::Side);
}

// Builds a rounded air scoop above the skirt, which sinks into the flank ahead of the rear wheel.
void Fittings::BuildSideScoop(float back) {
  constexpr float length = .64f, maxHeight = .23f;  // m
  constexpr float lean = .35f;                      // m by which the mouth leans back for each metre of height
  constexpr int sides = 7;
  const float low = shell.BottomHeight(back) + .02f;
  struct Inset {         // for cross-sections of the scoop's inner surface; all 0 for the outer one
    float margin = 0;    // m by which the cross-section is smaller
    float distance = 0;  // m by which it lies further back
  };
  // Returns a cross-section. t: 0 at the scoop's end, 1 at its mouth
  const auto ring = [&](float t, const Inset& inset) {
    constexpr float squareness = .6f;  // 1 is an ellipse
    const auto [margin, inward] = inset;
    const float z = back + length * t, innerX = shell.HalfWidth(z) - .08f;
    const float width = .045f + .095f * std::sqrt(t) - margin, height = maxHeight * (.3f + .7f * std::sqrt(t));
    std::vector<Vector3> points;
    for (int i = 0; i <= sides; i++) {  // from its top to its foot
      const float angle = Pi / 2 * float(i) / sides;
      const float rise = (height - margin) * std::pow(std::max(std::cos(angle), 0.f), squareness);
      points.push_back({innerX + width * std::pow(std::sin(angle), squareness), low + rise, z - lean * rise * t - inward});
    }
    points.push_back({innerX, low, z - inward});
    return points;
  };
  SheetMetal::Lines rings;
  for (float t : {1.f, .8f, .6f, .4f, .2f, .08f, 0.f}) rings.push_back(ring(t, {}));

  constexpr float wall = .016f;       // m; thickness of the scoop's wall
  constexpr float mouthDepth = .09f;  // m; depth of the scoop's opening
  const std::vector<Vector3> innerEdge = ring(1, {.margin = wall});
  const std::vector<Vector3> innerEnd = ring(1, {.margin = wall, .distance = mouthDepth});
  sheet.AddLoft(rings, Finish::Paint, CarPart::Side, Crease{50});
  sheet.AddLoft({innerEdge, rings.front()}, Finish::Paint, CarPart::Side);
  sheet.AddLoft({innerEnd, innerEdge}, Finish::Gap, CarPart::Side);
  sheet.AddPlate(innerEnd, Vector3Forward, Finish::Gap, CarPart::Side);
}

// Builds the bumpers of old cars, which stand in front of the body: a bar that follows the outline.
void Fittings::BuildBumpers() {
  if (shape.bumper == Bumper::None) return;
  constexpr float reach = .34f;  // distance in m from the end of the car to the end of the bumper
  const Finish finish = shape.bumper == Bumper::Chrome ? Finish::Chrome : Finish::Plastic;
  for (bool isRear : {false, true}) {
    const float end = isRear ? shell.tail : shell.nose;
    const float heightOnFace = isRear ? .22f : .24f;  // fraction of the face's height, below grille or plate
    const float low = LerpUnclamped(shell.BottomHeight(end), shell.DeckHeight(0, end), heightOnFace);
    const float high = low + shape.bumperHeight, height = high - low;
    SheetMetal::Lines rings;  // cross-sections, from the middle of the bumper to its end
    for (size_t k = 0; k < shell.outline.size(); k++) {
      const size_t i = isRear ? shell.outline.size() - 1 - k : k;
      if (std::abs(shell.outline[i].y - end) > reach) break;
      const auto pointAt = [&](float distance, float y) {
        // The bar lies closer to the flanks than to the face.
        const Vector2 p = shell.InsetOutline(i, {.side = -distance * .8f, .front = -distance, .rear = -distance});
        return Vector3(p.x, y, p.y);
      };
      // The points lead from the top edge in the skin, over the face with its two bevels, to the lower edge.
      constexpr float sunkIn = .03f, bevel = .035f, face = .052f;  // m from the outline
      rings.push_back({pointAt(-sunkIn, high), pointAt(bevel, high), pointAt(face, high - height * .22f),
          pointAt(face, low + height * .3f), pointAt(bevel, low), pointAt(-sunkIn, low)});
    }
    if (isRear) std::reverse(rings.begin(), rings.end());  // so that the faces look outwards, as at the nose
    sheet.AddLoft(rings, finish, isRear ? CarPart::Rear : CarPart::Front);
  }
}

void Fittings::BuildExhausts() {
  constexpr float maxUnliftedRadius = .042f;  // m; wider pipes are set higher, so that they don't stand out below the bumper
  const float radius = shape.exhausts == ExhaustLayout::Large ? .068f : .05f;
  const int pairs = shape.exhausts == ExhaustLayout::Quad ? 2 : 1;
  for (int pair = 0; pair < pairs; pair++) {
    const float widthFraction = shape.exhausts == ExhaustLayout::Middle ? .07f : .52f - .12f * float(pair);
    const float x = shell.maxHalfWidth * widthFraction;
    const float y = shell.BottomHeight(shell.tail) + .048f + (radius - maxUnliftedRadius) * .7f;
    size_t column = shell.outline.size() - 1;  // the column of the tail's skin through which the pipe leads
    while (column > 0 && shell.outline[column].x < x) column--;
    const float z = std::min(shell.tail + .065f, shell.FlankPoint(column, y).z);  // sticks out even if the tail stands upright
    const Vector3 position(x, y, z);
    sheet.AddPipe(position, radius, .12f, CarPart::Rear);
    shell.AddMarker("exhaust", CarPart::Rear, position);
  }
}

void AddCargo(CarShell& shell) { Fittings(shell).BuildCargo(); }

void AddSkirtsAndBumpers(CarShell& shell) {
  Fittings fittings(shell);
  fittings.BuildSkirts();
  fittings.BuildSillTrim();
  fittings.BuildBumpers();
}

void AddExhausts(CarShell& shell) { Fittings(shell).BuildExhausts(); }

}  // namespace content
