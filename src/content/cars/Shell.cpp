// The painted skin from sill to bonnet, and the holes for the wheels.
#include "content/cars/Builder.h"

namespace content {
namespace {
struct ProfilePoint {
  float height, inset;  // height: share from sill to shoulder; inset in metres
};
using Profile = std::array<ProfilePoint, 10>;

const Profile sideProfiles[] = {
    // Round: a full belly, a soft shoulder
    {{{0, .100f}, {.06f, .062f}, {.18f, .028f}, {.36f, .006f}, {.52f, .0f}, {.66f, .006f}, {.79f, .024f}, {.89f, .050f},
        {.96f, .085f}, {1, .130f}}},
    // Crisp: flat flank under one hard edge
    {{{0, .090f}, {.06f, .058f}, {.20f, .040f}, {.38f, .032f}, {.56f, .020f}, {.72f, .0f}, {.80f, .024f}, {.89f, .042f},
        {.96f, .060f}, {1, .085f}}},
    // Modern: the sill kicks out, the door is hollow, the shoulder catches the light
    {{{0, .060f}, {.08f, .008f}, {.16f, .048f}, {.34f, .062f}, {.54f, .044f}, {.70f, .0f}, {.79f, .022f}, {.89f, .038f},
        {.96f, .062f}, {1, .100f}}},
    // Wasp: deep hollow for the side intakes
    {{{0, .050f}, {.07f, .004f}, {.16f, .030f}, {.34f, .075f}, {.54f, .060f}, {.74f, .0f}, {.84f, .014f}, {.91f, .032f},
        {.97f, .062f}, {1, .110f}}},
    // Keel: one sharp edge all round, below which the body draws in
    {{{0, .135f}, {.07f, .098f}, {.20f, .062f}, {.36f, .034f}, {.50f, .014f}, {.63f, .0f}, {.76f, .030f}, {.87f, .058f},
        {.95f, .088f}, {1, .125f}}}};
const Profile noseProfile = {{{0, .085f}, {.07f, .020f}, {.18f, .0f}, {.34f, .004f}, {.50f, .016f}, {.66f, .034f}, {.79f, .060f},
    {.89f, .095f}, {.96f, .145f}, {1, .215f}}};
// The bumper ends in a ledge, which shines from behind; lamps and plate stand above it.
constexpr int ledge = 3;
const Profile tailProfile = {{{0, .200f}, {.07f, .140f}, {.18f, .066f}, {.39f, .0f}, {.435f, .038f}, {.66f, .045f}, {.79f, .052f},
    {.89f, .059f}, {.96f, .069f}, {1, .093f}}};
}  // namespace

float Builder::HalfWidth(float z) const { return half * plan(z); }

// Height of hood, deck and the plane under the cabin.
float Builder::Deck(float x, float z) const {
  float edge = HalfWidth(z) - 0.10f, inward = Clamp(1 - x / edge, 0.0f, 1.0f);
  float rise = middle(z) - shoulder(z);
  float crown = 1 - std::pow(1 - inward, 2.4f), valley = glm::smoothstep(0.0f, 0.62f, inward);
  return shoulder(z) + rise * (rise > 0 ? crown : valley);
}

Vector3 Builder::DeckNormal(float x, float z) const {
  const float e = 0.02f;
  return Normalized(Vector3(x > 0 ? Deck(std::max(x - e, 0.0f), z) - Deck(x + e, z) : 0, 2 * e, Deck(x, z - e) - Deck(x, z + e)));
}

// Bottom edge of the shell, from the front lip over the sill to the rear valance.
float Builder::Low(float z) const {
  float front = glm::smoothstep(frontAxle, frontAxle + 0.45f, z), rear = glm::smoothstep(rearAxle - 0.3f, rearAxle - 0.65f, z);
  return LerpUnclamped(LerpUnclamped(s.sill, s.chin, front), s.tailChin, rear);
}

float Builder::InnerTyreX() const { return HalfWidth(rearAxle) - s.tyreWidth - .02f; }

// Height by which the bumper is cut away behind the rear wheels, at a point of the outline, so that cars behind see the tyres.
float Builder::BumperCutHeight(Vector2 at) const {
  return std::max(rearRadius * 1.6f - Low(at.y), 0.f) * glm::smoothstep(rearAxle - .2f, rearAxle - .4f, at.y) *
      glm::smoothstep(InnerTyreX() - .12f, InnerTyreX(), at.x);
}

void Builder::MakeOutline() {
  const float shares[cornerColumns] = {0, .2f, .4f, .57f, .70f, .80f, .88f, .94f, .98f};
  auto corner = [&](float end, float round, float square, float share) {
    float z = end - round, w = HalfWidth(z);
    float bow = std::min(0.3f, 0.055f / std::abs(round)) * share * share;  // no car's face is quite flat
    return Vector2(w * share, z + round * (1 - bow) * std::pow(1 - std::pow(share, square), 1 / square));
  };
  for (float f : shares) outline.push_back(corner(nose, s.noseRound, s.noseSquare, f));
  float from = nose - s.noseRound, to = tail + s.tailRound;
  int steps = int(std::ceil((from - to) / 0.112f));
  for (int i = 0; i <= steps; i++) {
    float z = LerpUnclamped(from, to, float(i) / steps);
    outline.push_back({HalfWidth(z), z});
  }
  for (size_t i = cornerColumns; i-- > 0;) outline.push_back(corner(tail, -s.tailRound, s.tailSquare, shares[i]));
  for (size_t i = 0; i < outline.size(); i++) {
    Vector2 a = outline[i ? i - 1 : 0], b = outline[std::min(i + 1, outline.size() - 1)];
    Vector2 n = Normalized(Vector2(a.y - b.y, b.x - a.x));
    if (i == 0) n = {0, 1};
    if (i + 1 == outline.size()) n = {0, -1};
    outlineNormals.push_back(n);
  }
}

// Returns an outline point moved inwards: by `side` on the flanks, by `front` and `rear` at the ends. Corners shrink as a whole and
// never fold over.
Vector2 Builder::InsetOutline(size_t i, float side, float front, float rear) const {
  Vector2 p = outline[i];
  float w = HalfWidth(p.y), from = nose - s.noseRound, to = tail + s.tailRound;
  p.x *= 1 - side / w;
  if (p.y > from) p.y = from + (p.y - from) * std::max(0.1f, 1 - front / s.noseRound);
  if (p.y < to) p.y = to + (p.y - to) * std::max(0.1f, 1 - rear / s.tailRound);
  return p;
}

// Near a wheel the flank is widened to one upright plane, so that the arch has an even edge.
float Builder::FlaredWidth(float x, float z, float y, float share) const {
  float result = x;
  for (auto [axle, r] : axles) {
    float d = Magnitude(Vector2(z - axle, y - r));
    float pull = (1 - glm::smoothstep(r * 1.10f, r * 1.10f + s.flareReach, d)) * (1 - glm::smoothstep(0.80f, 1.0f, share));
    result = std::max(result, LerpUnclamped(x, HalfWidth(axle) + s.flare, pull));
  }
  return result;
}

// Returns one upright line of the shell: the wall from sill to shoulder, then the deck from shoulder to the middle of the car.
std::vector<Vector3> Builder::ShellColumn(size_t i) const {
  const Profile& side = sideProfiles[int(s.side)];
  const float inward[] = {0, .05f, .13f, .25f, .42f, .62f, .82f, 1};
  Vector2 n = outlineNormals[i];
  float front = std::pow(std::max(n.y, 0.0f), 1.3f);
  float rear = std::pow(std::max(-n.y, 0.0f), 1.3f);
  float flank = std::max(0.0f, 1 - front - rear);
  // Doors may be hollow, but ahead of the front wheel and behind the rear one the flank is plain.
  float z = outline[i].y,
        between =
            glm::smoothstep(rearAxle - 0.1f, rearAxle + 0.15f, z) * (1 - glm::smoothstep(frontAxle - 0.15f, frontAxle + 0.1f, z));
  const float plain[] = {.050f, .014f, .004f, .0f, .0f};
  auto flankInset = [&](int j) { return j < 5 ? LerpUnclamped(plain[j], side[j].inset, between) : side[j].inset; };
  auto at = [&](int j) {
    return InsetOutline(i, flankInset(j), noseProfile[j].inset * s.noseLean, tailProfile[j].inset * s.tailLean);
  };
  auto share = [&](int j) { return side[j].height * flank + noseProfile[j].height * front + tailProfile[j].height * rear; };

  Vector2 top = at(wallRows - 1);
  float low = Low(outline[i].y), high = Deck(top.x, top.y);
  const float ledgeHeight = (high - low) * share(ledge), cut = std::min(BumperCutHeight(outline[i]), ledgeHeight - .05f);
  std::vector<Vector3> column;
  for (int j = 0; j < wallRows; j++) {
    Vector2 p = at(j);
    float y = LerpUnclamped(low, high, share(j));
    if (j < ledge) y += cut * (1 - share(j) / share(ledge));
    p.x = LerpUnclamped(p.x, FlaredWidth(p.x, p.y, y, share(j)), flank);
    column.push_back({p.x, y, p.y});
  }
  Vector3 edge = column.back();
  for (int j = 1; j < 8; j++) {
    float x = edge.x * (1 - inward[j]);
    column.push_back({x, Deck(x, edge.z) + (edge.y - Deck(edge.x, edge.z)) * (1 - inward[j]), edge.z});
  }
  return column;
}

void Builder::BuildShell() {
  std::vector<std::vector<Vector3>> columns;
  for (size_t i = 0; i < outline.size(); i++) columns.push_back(ShellColumn(i));
  // The shoulder line of most cars is a true fold; on round ones the light runs softly over it.
  const int fold = s.side == SideLine::Round ? 99 : 5, rows = int(columns[0].size());
  for (size_t i = 0; i + 1 < columns.size(); i++) {
    const bool isTail = i + cornerColumns >= columns.size();
    for (int j = 0; j + 1 < rows; j++) {
      bool deck = j + 1 >= wallRows;
      if (deck && (i < endColumns || i + 1 >= columns.size() - endColumns)) continue;
      // The deck under the cabin is invisible.
      Vector3 p = columns[i][j];
      const float along = Clamp01((s.cowl - p.z) / (s.cowl - s.deck));
      if (j >= wallRows && p.z < s.cowl - 0.30f && p.z > s.deck + 0.36f &&
          p.x < HalfWidth(p.z) - s.belt - s.cabinTaper * along - 0.12f)
        continue;
      sheet.AddQuad(columns[i][j], columns[i + 1][j], columns[i + 1][j + 1], columns[i][j + 1], Finish::Paint,
          deck ? shellLayer | deckLayer : shellLayer, isTail && j == ledge ? 2 : j >= fold || (isTail && j > ledge));
    }
  }
  // At the ends the deck's rows would be extremely narrow, so one strip replaces them.
  for (bool rear : {false, true}) {
    std::vector<Vector3> edge, line;
    for (size_t i = 0; i <= endColumns; i++) edge.push_back(columns[rear ? columns.size() - 1 - i : i][wallRows - 1]);
    const auto& last = columns[rear ? columns.size() - 1 - endColumns : endColumns];
    line.assign(last.rbegin(), last.rend() - (wallRows - 1));
    Stitch(edge, line, !rear, fold <= wallRows);
  }
  sheet.Smooth(64);
  SmoothDeck(columns);
}

// Triangles between two lines that both run outwards from the middle of the car.
void Builder::Stitch(const std::vector<Vector3>& a, const std::vector<Vector3>& b, bool turn, uint8_t fold) {
  for (size_t i = 0, j = 0; i + 1 < a.size() || j + 1 < b.size();) {
    bool alongA = j + 1 == b.size() || (i + 1 < a.size() && a[i + 1].x < b[j + 1].x);
    Vector3 next = alongA ? a[i + 1] : b[j + 1];
    if (turn) sheet.Add(a[i], next, b[j], Finish::Paint, shellLayer | deckLayer, fold);
    else sheet.Add(a[i], b[j], next, Finish::Paint, shellLayer | deckLayer, fold);
    if (alongA) i++;
    else j++;
  }
}

// The deck's thin faces have noisy normals, so it gets those of the ideal surface, and along the edge those of the wall below.
void Builder::SmoothDeck(const std::vector<std::vector<Vector3>>& columns) {
  std::vector<Vector3> edgeNormals(columns.size(), Vector3(0, 1, 0));
  auto edgeAt = [&](Vector3 p) {
    for (size_t i = 0; i < columns.size(); i++)
      if (Distance(columns[i][wallRows - 1], p) < 1e-4f) return int(i);
    return -1;
  };
  for (const Triangle& t : sheet.triangles)
    for (const Vertex& v : t.corners)
      if (int i = t.layer & deckLayer ? -1 : edgeAt(v.position); i >= 0) edgeNormals[i] = v.normal;
  for (Triangle& t : sheet.triangles)
    for (Vertex& v : t.corners)
      if (t.layer & deckLayer) {
        int i = edgeAt(v.position);
        v.normal = i >= 0 ? edgeNormals[i] : DeckNormal(v.position.x, v.position.z);
      }
}

void Builder::BuildFloor() {
  const float recess = .035f, rear = std::max(.12f, tailProfile[0].inset * s.tailLean + recess);  // no shelf behind the bumper
  // Points from the middle outwards; where the bumper is cut away, the floor rises over the tyre.
  const auto across = [&](size_t k) {
    const Vector2 p = InsetOutline(k, .1f, .1f, rear);
    const float cut = BumperCutHeight(outline[k]), foot = Low(outline[k].y) + .004f,
                inside = cut > 0 ? std::min(p.x, InnerTyreX()) : p.x;
    return std::array{
        Vector3(0, foot, p.y), Vector3(inside, foot, p.y), Vector3(inside, foot + cut, p.y), Vector3(p.x, foot + cut, p.y)};
  };
  for (size_t i = 0; i + 1 < outline.size(); i++) {
    const auto a = across(i), b = across(i + 1);
    for (size_t k = 0; k + 1 < a.size(); k++)
      sheet.AddQuad(a[k], b[k], b[k + 1], a[k + 1], k ? Finish::Underbody : Finish::Plastic, floorLayer);
    // Visible from behind, over the valance.
    if (b[0].z < rearAxle - rearRadius) sheet.AddQuad(a[1], b[1], b[0], a[0], Finish::Underbody, floorLayer);
  }
}

// The underside, which shows when a car rolls over: engine, drive shaft, axles and silencers.
void Builder::BuildUnderside() {
  const size_t first = sheet.triangles.size();
  const auto add = [&](float x, float z, Vector3 size, Finish m) {
    const Vector3 place(x, Low(z) - .025f + size.y / 2, z);  // hardly below the car's own floor
    if (x == 0) AddHalfBlock(place, size, .02f, m);
    else sheet.AddBlock(place, size, .02f, m);
  };
  add(0, frontAxle - .1f, {.5f, .10f, .66f}, Finish::Disc);
  add(0, (frontAxle + rearAxle) / 2 - .15f, {.1f, .06f, s.wheelBase - .6f}, Finish::Disc);
  for (float axle : {frontAxle, rearAxle}) add(0, axle, {2 * HalfWidth(axle) - .66f, .06f, .09f}, Finish::Disc);
  add(half * .38f, 0, {.07f, .06f, s.wheelBase - .7f}, Finish::Disc);
  add(half * .45f, tail + .42f, {.34f, .07f, .22f}, Finish::Plastic);
  for (size_t i = first; i < sheet.triangles.size(); ++i) sheet.triangles[i].layer = floorLayer;
}

void Builder::CutArches() {
  for (auto [axle, r] : axles) {
    float gap = r * 1.055f + 0.012f;
    Vector2 centre(axle, r + 0.012f);
    if (s.cladding || s.overfender > 0) {
      Tool lip;
      lip.outline = Circle(centre, gap + 0.055f, 40);
      lip.depth = -std::max(0.022f, s.overfender);
      lip.wall = lip.finish = int(s.cladding ? Finish::Plastic : Finish::Paint);
      sheet.Apply(lip);
    }
    Tool cut;
    cut.outline = Circle(centre, gap, 40);
    cut.layers = shellLayer | detailLayer;
    cut.remove = true;
    cut.depth = 0.30f;
    cut.wall = int(Finish::Underbody);
    sheet.Apply(cut);
    Tool well;
    well.from = {0, -1, 0};
    const float inner = HalfWidth(axle) - 0.30f;
    well.outline = {{inner, axle - gap}, {half + 0.1f, axle - gap}, {half + 0.1f, axle + gap}, {inner, axle + gap}};
    well.remove = true;
    well.layers = floorLayer;
    sheet.Apply(well);
    auto disc = Circle(centre, gap + 0.01f, 12);
    for (Vector2& p : disc) p.y = std::max(p.y, s.sill);
    for (int i = 1; i + 1 < 12; i++) {
      Vector3 a(inner, disc[0].y, disc[0].x), b(inner, disc[i + 1].y, disc[i + 1].x), c(inner, disc[i].y, disc[i].x);
      sheet.Add(a, b, c, Finish::Underbody, floorLayer);
      sheet.Add(a, c, b, Finish::Underbody, floorLayer);  // visible from behind on lifted cars
    }
  }
}
}  // namespace content
