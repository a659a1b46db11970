// Props that several areas share: lamps, gantries, trees, towers, cranes.
#include "content/tracks/PieceMaker.h"
#include "content/tracks/Signs.h"

namespace content {

void PieceMaker::SetOrigin(float z, float d, bool onGround) {
  d = Widened(d, HalfWidth(z));
  props.SetOrigin(At(z, d, onGround ? GroundHeight(style, z, d) : 0), std::abs(d) < 60 ? Heading(z) : 0);
}

void PieceMaker::AddSolidBox(const Vector3& base, const Vector3& size) {
  if (std::max(size.x, size.z) < 0.6f) return;  // poles don't stop cars
  piece.boxes.push_back({props.ToMeshSpace(base + Vector3(0, size.y / 2, 0)), size, props.Yaw()});
}

void PieceMaker::PlaceEvery(float first, float step, const std::function<void(float)>& placeAt) {
  for (float z = first; z < length; z += step) placeAt(z);
}

void FadeNearCamera(MeshBuilder& builder, size_t firstVertex, bool fromAbove) {
  std::vector<Vertex>& vertices = builder.Target().vertices;
  for (size_t i = firstVertex; i < vertices.size(); ++i) {
    const Vector3 offset = vertices[i].position - builder.ToMeshSpace(Vector3(0));
    vertices[i].detail = {offset.x, offset.z, vertices[i].detail.z, fromAbove ? -2 : -1};  // marks for surface.vert
  }
}

void PieceMaker::AddLampPost(float z, int side, float d, float height, uint32_t color, bool lit) {
  if (IsCovered(z)) return;
  SetOrigin(z, float(side) * d);
  AddLampPostHere(side, height, color, lit);
}

void PieceMaker::AddLampPostHere(int side, float height, uint32_t color, bool lit) {
  const float s = float(side);
  const Brush steel{0x4C525C};
  const size_t firstVertex = props.Target().vertices.size();
  props.Column(Vector3(0), 0.13f, 0.08f, height, 5, steel, /*capped=*/false);
  FadeNearCamera(props, firstVertex);
  AddSolidBox(Vector3(0), Vector3(0.3f, height, 0.3f));
  props.Beam(Vector3(0, height, 0), Vector3(-s * 2.6f, height + 0.5f, 0), 0.12f, steel);
  // 2: only glows in the dark
  props.Box(Vector3(-s * 2.8f, height + 0.32f, 0), Vector3(1.3f, 0.14f, 0.42f), {color, Surface::Glow, lit ? 0.f : 2.f}, steel);
  if (lit) piece.lamps.push_back({props.ToMeshSpace(Vector3(-s * 3, height, 0)), LinearLight(color) * 2.6f, /*range=*/20});
}

void PieceMaker::AddGantry(float z, uint32_t steel, int signs) {
  constexpr float minDistance = 3, behindWall = .4f;         // m; keeps the legs out of reach of cars
  constexpr float lower = 9.4f, upper = 10.5f, sign = 8.5f;  // m; jumping cars and the camera pass below
  const float wall = std::max(style.WallDistance(-1), style.WallDistance(1));
  const float distance = std::max(minDistance, wall + behindWall - halfRoadWidth);  // m from the road
  const float halfSpan = HalfWidth(z) + distance;
  const Brush metal{steel};
  for (int side : {-1, 1}) {
    SetOrigin(z, float(side) * (halfRoadWidth + distance), /*onGround=*/false);
    const size_t firstVertex = props.Target().vertices.size();
    props.Box(Vector3(0, -1, 0), Vector3(0.5f, upper + 1.1f, 0.5f), metal);
    FadeNearCamera(props, firstVertex);
  }
  SetOrigin(z, 0, /*onGround=*/false);
  for (float h : {lower, upper}) props.Beam(Vector3(-halfSpan, h, 0), Vector3(halfSpan, h, 0), 0.22f, metal);
  for (float x = -halfSpan; x < halfSpan - 1; x += halfSpan / 5) {
    props.Beam(Vector3(x, lower, 0), Vector3(x + halfSpan / 10, upper, 0), 0.1f, metal);
    props.Beam(Vector3(x + halfSpan / 10, upper, 0), Vector3(x + halfSpan / 5, lower, 0), 0.1f, metal);
  }
  for (int i = 0; i < signs; ++i) {
    float x = (float(i) - float(signs - 1) / 2) * 6.2f;
    const float text = SignNumber(Board::Exit, seed * 3 + uint32_t(i));
    props.Box(Vector3(x, sign, -0.4f), Vector3(5.4f, 2.9f, 0.12f), {i % 2 ? 0x1E4F96u : 0x176B45u, Surface::Sign, text}, metal);
  }
}

void PieceMaker::AddTower(float z, float d, Vector3 size, uint32_t color, float lit) {
  SetOrigin(z, d);
  float facadeStyle = dice.Between(0, 1);
  const Brush face{color, Surface::Facade, facadeStyle, lit}, roof{Shade(color, 0.6f)};
  props.Box(Vector3(0, -0.5f, 0), size, face, roof);
  if (size.y > 30) {
    props.Box(Vector3(0, size.y - 0.5f, 0), Vector3(size.x * 0.6f, size.y * 0.12f, size.z * 0.6f), face, roof);
    if (dice.Chance(0.4f)) props.Beam(Vector3(0, size.y * 1.1f, 0), Vector3(0, size.y * 1.3f, 0), 0.5f, roof);
  }
}

// A house whose ground floor is one business, or several shops. The upper storeys stand back by `setback` m, behind a cornice.
void PieceMaker::AddTownHouse(Vector3 size, uint32_t color, bool isStone, float setback) {
  constexpr float shopHeight = 4.9f, buriedDepth = 0.5f;                    // m
  static constexpr float trades[] = {0, 0, 0, 0, 0.3f, 0.6f, 0.8f, 0.95f};  // surface.frag defines them
  const float facadeStyle = isStone ? dice.Between(0.55f, 1) : dice.Between(0, 0.45f), trade = trades[dice.Pick(8)];
  const Brush face{color, Surface::Facade, facadeStyle, 0.45f}, roof{Shade(color, 0.6f)}, trim{Mix(color, 0xE8DCC8, 0.5f)};
  props.Box(Vector3(0, -buriedDepth, 0), Vector3(size.x, shopHeight, size.z),
      {Shade(color, 0.8f), Surface::Shop, float(dice.Pick(99)), trade}, roof);
  const float base = shopHeight - buriedDepth, height = size.y - shopHeight;
  props.Box(Vector3(0, base, 0), Vector3(size.x + 0.5f, 0.45f, size.z + 0.3f), trim);
  props.Box(Vector3(0, base + 0.4f, 0), Vector3(size.x - 2 * setback, height, size.z), face, roof);
  if (isStone) props.Box(Vector3(0, base + height, 0), Vector3(size.x + 0.8f - 2 * setback, 0.8f, size.z + 0.3f), trim, roof);
  // Details of the lower storeys, which the player passes closely: balconies, or a ledge on each floor.
  constexpr float storeyHeight = 3.4f, nearHeight = 14;            // m; surface.frag draws the windows
  const bool hasBalconies = isStone && int(facadeStyle * 97) % 2;  // not from the dice, which would change everything that follows
  Vector3 detailSize(size.x - 2 * setback + 0.4f, 0.2f, size.z);
  Brush detailBrush = trim;
  if (hasBalconies) {
    detailSize = {size.x - 2 * setback + 1.7f, 0.95f, size.z * 0.72f};
    detailBrush = {Mix(color, 0x2C3038, 0.55f)};
  }
  for (float y = base + 0.4f + storeyHeight; y < std::min(nearHeight, height); y += storeyHeight)
    props.Box(Vector3(0, y - 0.1f, 0), detailSize, detailBrush);
  if (size.y < 30) return;
  props.Box(Vector3(0, size.y - 0.5f, 0), Vector3(size.x * 0.6f, size.y * 0.12f, size.z * 0.6f), face, roof);
  if (dice.Chance(0.4f)) props.Beam(Vector3(0, size.y * 1.1f, 0), Vector3(0, size.y * 1.3f, 0), 0.5f, roof);
}

void PieceMaker::AddFir(float z, float d, float height) {
  d = Widened(d, HalfWidth(z));
  props.SetOrigin(At(z, d, GroundHeight(style, z, d) - 0.3f), dice.Between(0, 1));
  const uint32_t green = Mix(0x24463F, 0x3A6352, dice.Between(0, 1));
  props.Column(Vector3(0), height * 0.03f, height * 0.02f, height * 0.2f, 4, {0x4A3A32}, /*capped=*/false);
  for (int i = 0; i < 3; ++i) {
    float base = height * (0.14f + 0.25f * float(i));
    float radius = height * (0.24f - 0.055f * float(i));
    float layerHeight = height * (0.42f - 0.04f * float(i));
    props.Column(Vector3(0, base, 0), radius, 0.02f, layerHeight, 6,
        {Mix(green, 0xEAF2F8, 0.12f + 0.2f * float(i)), Surface::Leaves}, /*capped=*/false);
  }
}

void PieceMaker::AddPalm(float z, float d, float height) {
  d = Widened(d, HalfWidth(z));
  props.SetOrigin(At(z, d, GroundHeight(style, z, d) - 0.2f), dice.Between(0, 3));
  props.Column(Vector3(0), 0.28f, 0.17f, height, 5, {0x6A5848}, /*capped=*/false);
  for (int i = 0; i < 8; ++i) {
    float a = 0.785f * float(i) + dice.Between(-0.2f, 0.2f), drop = dice.Between(-0.6f, 0.5f);
    Vector3 outward(std::sin(a), 0, std::cos(a)), halfWidth(outward.z * 0.42f, 0, -outward.x * 0.42f), top(0, height, 0);
    Vector3 middle = top + outward * 1.7f + Vector3(0, 0.7f + drop * 0.5f, 0),
            tip = top + outward * 3.4f + Vector3(0, -0.9f + drop, 0);
    const Brush leaf{0x4F6B3A, Surface::Leaves};
    for (float flip : {1.f, -1.f}) {  // both sides of the leaf
      props.Quad(top, middle - halfWidth * flip, tip, middle + halfWidth * flip, leaf);
    }
  }
}

void PieceMaker::AddContainers(float z, float d, int across, int maxStack) {
  static const uint32_t colors[] = {0xB8472C, 0x2A7480, 0xB8472C, 0xD98A2B, 0x2A7480, 0xC9C4B6, 0x8E3426};
  SetOrigin(z, d);
  for (int i = 0; i < across; ++i) {
    int stack = std::max(1, maxStack - dice.Pick(2));
    for (int level = 0; level < stack; ++level) {
      const uint32_t color = colors[dice.Pick(7)];
      float x = (d < 0 ? -1.f : 1.f) * float(i) * 2.6f;
      const float shiftZ = dice.Between(-0.15f, 0.15f), shiftX = dice.Between(-0.06f, 0.06f);
      props.Box(Vector3(x + shiftX, float(level) * 2.62f, shiftZ), Vector3(2.44f, 2.6f, 12.2f), {color, Surface::Ribbed},
          {Shade(color, 0.9f), Surface::Ribbed});
    }
  }
  AddSolidBox(Vector3(0), Vector3(2.5f, 2.6f * float(maxStack), 12.2f));
}

// A tree that hides no car: for cars below it on the pavement, the camera passes below the crown, too; after a leap, it passes
// through.
void PieceMaker::AddTree(float z, float d, float crownHeight) {
  constexpr float trunkHeight = 6.4f;
  SetOrigin(z, d);
  const size_t trunkStart = props.Target().vertices.size();
  props.Column(Vector3(0), 0.16f, 0.12f, trunkHeight + crownHeight * 0.2f, 5, {0x4A3E38}, /*capped=*/false);
  FadeNearCamera(props, trunkStart);
  AddSolidBox(Vector3(0), Vector3(0.4f, trunkHeight, 0.4f));
  const size_t crownStart = props.Target().vertices.size();
  const uint32_t shape = seed * 41 + uint32_t(z);
  const float offset = shape % 2 ? 0.2f : -0.2f;
  const auto leaves = [&](Vector3 position, Vector3 size, uint32_t color) {  // the sun shines through
    props.Puff(Vector3(0, trunkHeight, 0) + position * crownHeight, size * crownHeight, shape + color,
        {color, Surface::Leaves, 0.15f}, /*sides=*/6, /*rings=*/4);
  };
  leaves({-offset, 0.34f, 0.1f}, {1, 0.7f, 1}, 0x456641);
  leaves({offset * 1.2f, 0.46f, offset}, {0.84f, 0.62f, 0.84f}, 0x517446);
  leaves({-offset * 0.2f, 0.64f, 0}, {0.7f, 0.6f, 0.7f}, 0x5F834B);
  FadeNearCamera(props, crownStart, /*fromAbove=*/true);
}

// A quay crane astride the road, its boom out over the water.
void PieceMaker::AddCrane(float z, int side) {
  // In m from the middle; behind the barrier, since a leg would stop cars that slide along there.
  const float legDistance = 14 + ExtraWidth(z);
  SetOrigin(z, 0, /*onGround=*/false);
  const Brush paint{0xF0A81E}, dark{0x39424C}, cabin{0xE8E4DA}, tip{0xD8402C};
  float s = float(side);
  for (float w : {-7.f, 7.f}) {
    for (float x : {-legDistance, legDistance}) {
      props.Box(Vector3(x, 0, w), Vector3(1.5f, 1.6f, 3.4f), dark);
      props.Box(Vector3(x, 1.6f, w), Vector3(1.5f, 30, 1.5f), paint);
      AddSolidBox(Vector3(x, 0, w), Vector3(1.5f, 8, 3.4f));
    }
    props.Beam(Vector3(-legDistance, 13, w), Vector3(legDistance, 13, w), 1.2f, paint);
    props.Beam(Vector3(-legDistance, 13.5f, w), Vector3(legDistance, 31, w), 0.6f, paint);
    props.Beam(Vector3(legDistance * s, 31, w * 0.6f), Vector3(5 * s, 47, 0), 0.8f, paint);
  }
  for (float x : {-legDistance, legDistance}) {
    props.Beam(Vector3(x, 13, -7), Vector3(x, 13, 7), 1, paint);
    props.Beam(Vector3(x, 31, -7), Vector3(x, 31, 7), 1, paint);
  }
  for (float w : {-2.2f, 2.2f}) {
    props.Beam(Vector3(-24 * s, 31.5f, w), Vector3(46 * s, 31.5f, w), 1.6f, paint);
    props.Beam(Vector3(46 * s, 31.5f, w), Vector3(62 * s, 31.5f, w), 1.6f, tip);
  }
  props.Beam(Vector3(5 * s, 47, 0), Vector3(58 * s, 32, 0), 0.35f, dark);
  props.Beam(Vector3(5 * s, 47, 0), Vector3(32 * s, 32, 0), 0.35f, dark);
  props.Beam(Vector3(5 * s, 47, 0), Vector3(-22 * s, 32, 0), 0.35f, dark);
  props.Box(Vector3(-16 * s, 32, 0), Vector3(9, 5, 6), cabin);
  props.Box(Vector3(20 * s, 28, 0), Vector3(3, 2.8f, 3), cabin);
}

void PieceMaker::AddShip(float z) {
  Vector3 berth = At(z, 46, -2.5f);
  if (sweep) {                  // the quay bends, and a ship doesn't
    constexpr float armX = 80;  // m
    for (float row : rows)
      if (const Vector3 road = At(row, 0); std::abs(road.z - berth.z) < armX) berth.x = std::max(berth.x, road.x + 46);
  }
  props.SetOrigin(berth);
  static const uint32_t hulls[] = {0x8E2E22, 0x1E4E66, 0x2C3440};
  const Brush hull{hulls[dice.Pick(3)]}, white{0xD8D6CE}, line{0xE6E2D8};
  for (float side : {-1.f, 1.f}) {  // bow and stern drawn in
    Vector3 a(side * 11, 0, -50), b(side * 13, 12, -50), c(side * 13, 12, 44), d(side * 11, 0, 44), bow(0, 13.5f, 68),
        keel(0, 0, 63);
    if (side < 0) {
      props.Quad(d, c, b, a, hull);
      props.Quad(keel, bow, c, d, hull);
    } else {
      props.Quad(a, b, c, d, hull);
      props.Quad(d, c, bow, keel, hull);
    }
  }
  props.Quad(Vector3(-11, 0, -50), Vector3(-13, 12, -50), Vector3(13, 12, -50), Vector3(11, 0, -50), hull);
  props.Quad(Vector3(-13, 12, -50), Vector3(-13, 12, 44), Vector3(13, 12, 44), Vector3(13, 12, -50), line);
  props.Box(Vector3(0, 12, -42), Vector3(22, 15, 9), {0xD8D6CE, Surface::Facade, 0.8f, 0.3f}, white);
  props.Box(Vector3(0, 27, -42), Vector3(30, 2.4f, 5), white);
  props.Box(Vector3(0, 29, -44), Vector3(4, 7, 4), hull);
  static const uint32_t colors[] = {0xB8472C, 0x2A7480, 0xD98A2B, 0xC9C4B6, 0x2A7480};
  for (float row = -30; row < 44; row += 13)
    for (float x : {-9.f, 0.f, 9.f}) {
      const uint32_t color = colors[dice.Pick(5)];
      props.Box(Vector3(x, 12, row), Vector3(8.6f, 2.6f * float(2 + dice.Pick(4)), 12.2f), {color, Surface::Ribbed},
          {color, Surface::Ribbed});
    }
}

// Another road that crosses this one, as far as the eye can see.
void PieceMaker::AddOverpass(float z, float height, float ground) {
  const Brush concrete{0xB8ACA8, Surface::Concrete};
  piece.bridges.push_back({z, height + 8});
  SetOrigin(z, 0, /*onGround=*/false);
  props.Box(Vector3(0, height, 0), Vector3(260, 1.4f, 11), concrete);
  for (float w : {-5.3f, 5.3f}) props.Box(Vector3(0, height + 1.4f, w), Vector3(260, 0.8f, 0.4f), concrete);
  // Lamps below the bridge, and the ceiling that they light. Without them, the player would drive below a black slab.
  props.Box(Vector3(0, height - 0.1f, 0), Vector3(41, 0.1f, 10.8f), {0x524E50, Surface::Glow});
  for (float x : {-6.f, 0.f, 6.f}) props.Box(Vector3(x, height - 0.2f, 0), Vector3(0.5f, 0.1f, 6), {0xFFE6BE, Surface::Glow});
  for (float x = -110; x <= 110; x += 44) {
    props.Box(Vector3(x, ground, 0), Vector3(2.6f, height - 2.5f - ground, 3), concrete);
    props.Box(Vector3(x, height - 2.5f, 0), Vector3(3, 2.5f, 9), concrete);
  }
  for (float x = -100; x < 110; x += 25) {
    props.Beam(Vector3(x, height + 1.4f, 5.2f), Vector3(x, height + 7.5f, 5.2f), 0.18f, {0x4C525C});
    props.Box(Vector3(x, height + 7.4f, 4.4f), Vector3(0.5f, 0.16f, 1.5f), {0xFFD9A0, Surface::Glow});
  }
}

// A steel footbridge from bank to bank.
void PieceMaker::AddTruss(float z) {
  const Brush steel{0x2F7F86}, deck{0xB8AC94};
  piece.bridges.push_back({z, 15.5f});
  SetOrigin(z, 0, /*onGround=*/false);
  props.Box(Vector3(2, 10.6f, 0), Vector3(92, 0.4f, 4.4f), deck);
  props.Box(Vector3(2, 10.5f, 0), Vector3(70, 0.1f, 4.2f), {0x524E50, Surface::Glow});
  for (float w : {-2.2f, 2.2f}) {
    props.Beam(Vector3(-44, 10.8f, w), Vector3(48, 10.8f, w), 0.7f, steel);
    props.Beam(Vector3(-32, 15, w), Vector3(36, 15, w), 0.6f, steel);
    for (float x = -32; x < 36; x += 8.5f) {
      props.Beam(Vector3(x, 15, w), Vector3(x + 4.25f, 10.8f, w), 0.35f, steel);
      props.Beam(Vector3(x + 4.25f, 10.8f, w), Vector3(x + 8.5f, 15, w), 0.35f, steel);
    }
  }
  for (float x : {-32.f, -15.f, 2.f, 19.f, 36.f}) props.Beam(Vector3(x, 15, -2.2f), Vector3(x, 15, 2.2f), 0.4f, steel);
  for (float end : {-36.f, 42.f}) props.Box(Vector3(end, 7.5f, 0), Vector3(7, 3.2f, 5), {0xD6C4A6, Surface::Concrete});
}

// Columns with platforms, whose lamps are always on.
void PieceMaker::AddRefinery(float z, float d) {
  const Brush steel{0x4E5658}, pale{0xB9B4A4}, rust{0xB4582E}, green{0x5C7A6E};
  const Brush paints[] = {pale, rust, green, pale};
  SetOrigin(z, d);
  float lastHeight = 0;
  for (int i = 0; i < 4; ++i) {
    float x = float(i % 2) * 7 + dice.Between(-1, 1);
    float w = float(i / 2) * 9 + dice.Between(-1, 1);
    float radius = dice.Between(1, 1.9f);
    float height = dice.Between(13, 30);
    if (d < 0) x = -x;
    props.Column(Vector3(x, 0, w), radius, radius, height, 9, paints[i]);
    for (float h = 5; h < height; h += 6.5f) {
      props.Box(Vector3(x, h, w), Vector3(radius * 3.1f, 0.25f, radius * 3.1f), steel);
      if (i % 2 == 0)
        props.Box(Vector3(x - radius * 1.5f, h + 1, w - radius * 1.5f), Vector3(0.3f, 0.3f, 0.3f), {0xFFA850, Surface::Glow});
    }
    if (i) props.Pipe(Vector3(x, height * 0.7f, w), Vector3(d < 0 ? -3.f : 3.f, lastHeight * 0.7f, 4), 0.35f, 6, steel);
    lastHeight = height;
  }
  props.Box(Vector3(d < 0 ? -3.f : 3.f, 0, 4), Vector3(16, 3, 0.6f), {0xB9B4A4, Surface::Concrete});
}

void PieceMaker::AddCoolingTower(float z, float d) {
  props.SetOrigin(At(z, d, 0));
  const Brush shell{0xB4ACA0};
  props.Column(Vector3(0), 27, 18, 36, 16, shell, /*capped=*/false);
  props.Column(Vector3(0, 36, 0), 18, 20, 20, 16, shell, /*capped=*/false);
  for (int puff = 0; puff < 4; ++puff)
    props.Puff(Vector3(float(puff) * 10, 60 + float(puff) * 9, 0), Vector3(36 + 8 * float(puff), 24 + 3 * float(puff), 34),
        dice.Next(), {0xDCD2C4, Surface::Leaves, .5f});
}

// A flare stack that burns surplus gas.
void PieceMaker::AddFlare(float z, float d) {
  constexpr float height = 40;  // m
  SetOrigin(z, d);
  props.Column(Vector3(0), 0.9f, 0.6f, height, 6, {0x8A8F8C}, /*capped=*/false);
  for (const float a : {0.5f, 2.6f, 4.7f})
    props.Beam(Vector3(std::sin(a) * 12, 0, std::cos(a) * 12), Vector3(0, height * 0.8f, 0), 0.16f, {0x56605C});
  props.Puff(Vector3(0.8f, height + 2.6f, 0), Vector3(2.6f, 5.4f, 2.6f), seed, {0xFF7A1E, Surface::Glow}, /*sides=*/7, /*rings=*/4);
  props.Puff(Vector3(2.6f, height + 6, 0), Vector3(2, 4, 2), seed + 1, {0xFFB038, Surface::Glow}, /*sides=*/6, /*rings=*/4);
}

void PieceMaker::AddStorageBall(float z, float d) {
  constexpr float radius = 7, centreHeight = 9.5f;  // m
  SetOrigin(z, d);
  for (int i = 0; i < 6; ++i) {
    const Vector3 legBase(std::sin(1.047f * float(i)) * radius * 0.9f, 0, std::cos(1.047f * float(i)) * radius * 0.9f);
    props.Beam(legBase, legBase + Vector3(0, centreHeight, 0), 0.5f, {0x56605C});
  }
  constexpr int rings = 6, sides = 12;
  for (int ring = 0; ring < rings; ++ring) {
    const float a = Pi * float(ring) / rings, b = Pi * float(ring + 1) / rings;
    props.Column(Vector3(0, centreHeight - radius * std::cos(a), 0), radius * std::sin(a) + 0.01f, radius * std::sin(b) + 0.01f,
        radius * (std::cos(a) - std::cos(b)), sides, ring == 3 ? Brush{0xC4622D} : Brush{0xD8D4C6}, /*capped=*/false);
  }
}

// A crane astride the stacks of containers on the land's side.
void PieceMaker::AddStackCrane(float z) {
  const Brush paint{0xD8452C}, dark{0x39424C};
  constexpr float legDistance = 11, height = 19;  // m: distance of the legs from the middle, height of the bridge
  SetOrigin(z, -26);
  for (const float x : {-legDistance, legDistance})
    for (const float w : {-4.f, 4.f}) {
      props.Box(Vector3(x, 0, w), Vector3(1, height, 1), paint);
      props.Box(Vector3(x, 0, w), Vector3(1.4f, 1.4f, 2.8f), dark);
    }
  for (const float w : {-4.f, 4.f}) props.Box(Vector3(0, height, w), Vector3(2 * legDistance + 3, 1.8f, 1), paint);
  const float loadX = dice.Between(-6, 6);
  props.Box(Vector3(loadX, height + 0.4f, 0), Vector3(4, 2.2f, 9), dark);
  for (const float w : {-3.f, 3.f}) props.Beam(Vector3(loadX, 15.2f, w), Vector3(loadX, height, w), 0.14f, dark);
  props.Box(Vector3(loadX, 12.6f, 0), Vector3(2.44f, 2.6f, 12.2f), {0x2A7480, Surface::Ribbed});
}

void PieceMaker::AddLightMast(float z, float d, float height) {
  SetOrigin(z, d);
  props.Column(Vector3(0), 0.4f, 0.22f, height, 6, {0x8A9298}, /*capped=*/false);
  props.Box(Vector3(0, height, 0), Vector3(3.4f, 0.3f, 3.4f), {0x4C525C});
  for (const float x : {-1.2f, 0.f, 1.2f})
    props.Box(Vector3(x, height - 0.7f, -1.7f), Vector3(0.8f, 0.7f, 0.3f), {0xE8F0F4, Surface::Glow, 2}, {0x4C525C});
}

// A petrol station with food, below a sign that is visible from far away.
void PieceMaker::AddRoadsideStop(float z, float d) {
  const Brush white{0xEDE6D6}, red{0xD8402C}, teal{0x2A8C88}, steel{0x5A5550};
  SetOrigin(z, d);
  props.Box(Vector3(-1, 0, 0), Vector3(30, 0.15f, 56), {0x8A8780, Surface::Concrete});
  for (const float w : {-20.f, -6.f})
    for (const float x : {1.f, 9.f}) props.Box(Vector3(x, 0, w), Vector3(0.6f, 5, 0.6f), white);
  props.Box(Vector3(5, 5, -13), Vector3(14, 1.2f, 22), red, white);
  props.Box(Vector3(5, 4.9f, -13), Vector3(12, 0.1f, 20), {0xFFF0D0, Surface::Glow});
  for (const float w : {-18.f, -13.f, -8.f}) props.Box(Vector3(5, 0.1f, w), Vector3(1, 1.9f, 1.6f), teal);
  props.Box(Vector3(-6, 0, 14), Vector3(11, 4.6f, 20), {0xE8DCC4, Surface::Shop, 7, 0.55f}, white);
  props.Box(Vector3(-6, 4.6f, 14), Vector3(12.4f, 0.8f, 21.4f), teal, white);
  for (const float w : {6.f, 11.f})
    props.Box(Vector3(4, 0.3f, w), Vector3(4.6f, 1.2f, 1.9f), w < 8 ? Brush{0xC9C4B6} : Brush{0x3A6C9C});
  const Vector3 sign(10, 0, -30);
  for (const float x : {-1.6f, 1.6f}) props.Beam(sign + Vector3(x, 0, 0), sign + Vector3(x, 20, 0), 0.5f, steel);
  props.Column(sign + Vector3(0, 19, 0), 3.4f, 3.4f, 3.2f, 12, red);
  props.Box(sign + Vector3(0, 13.6f, 0), Vector3(8, 4, 0.6f), {0x2C5AA8, Surface::Sign, SignNumber(Board::Advert, 3)}, steel);
}

void PieceMaker::AddWindTurbine(float z, float d) {
  const Brush white{0xE8ECEC};
  const float height = dice.Between(38, 52), rotation = dice.Between(0, 2);
  SetOrigin(z, d);
  props.Column(Vector3(0, -1, 0), 1.5f, 0.8f, height, 8, white, /*capped=*/false);
  props.Box(Vector3(0, height - 1.6f, 1), Vector3(2, 2, 5), white);
  for (int blade = 0; blade < 3; ++blade) {
    const float a = rotation + 2.094f * float(blade);
    const Vector3 hub(0, height - 0.6f, -1.8f), direction(std::sin(a), std::cos(a), 0), sideways(direction.y, -direction.x, 0);
    const Vector3 root = hub + direction * 2.f, tip = hub + direction * 23.f;
    for (const float flip : {1.f, -1.f})
      props.Quad(hub - sideways * 0.5f * flip, root + sideways * -0.9f * flip, tip, root + sideways * 1.2f * flip, white);
  }
}

// Power lines from pole to pole. Neighbouring pieces meet in the middle between two poles.
void PieceMaker::AddWires(float d, float height) {
  constexpr float sag = 1.6f;  // m
  constexpr int segments = 4;  // of a span
  const float poleSpacing = length / std::round(length / 40);
  const Brush wood{0x6A5040}, wire{0x2C2E34};
  PlaceEvery(poleSpacing / 2, poleSpacing, [&](float z) {
    SetOrigin(z, d);
    props.Column(Vector3(0, -0.5f, 0), 0.22f, 0.16f, height + 1.5f, 5, wood, /*capped=*/false);
    props.Box(Vector3(0, height, 0), Vector3(3.4f, 0.25f, 0.25f), wood);
  });
  props.SetOrigin(Vector3(0));
  for (int i = 0; float(i) * poleSpacing < length * segments; ++i)
    for (const float x : {-1.5f, 1.5f}) {
      const auto wirePoint = [&](int segment) {
        const float z = float(segment) * poleSpacing / segments, t = float((segment + segments / 2) % segments) / segments;
        const float pole = Widened(d, HalfWidth(z));
        return At(z, pole + x, GroundHeight(style, z, pole) + height + 0.3f - sag * 4 * t * (1 - t));
      };
      props.Beam(wirePoint(i), wirePoint(i + 1), 0.08f, wire);
    }
}

void PieceMaker::AddCactus(float z, float d, float height) {
  const Brush green{0x4F7048, Surface::Leaves};
  SetOrigin(z, d);
  props.Column(Vector3(0, -0.3f, 0), 0.42f, 0.34f, height, 6, green);
  for (const float s : {-1.f, 1.f}) {
    const float base = height * dice.Between(0.3f, 0.5f), armX = s * 1.3f;
    props.Pipe(Vector3(0, base, 0), Vector3(armX, base + 0.3f, 0), 0.24f, 5, green);
    props.Column(Vector3(armX, base + 0.2f, 0), 0.26f, 0.2f, height * 0.35f, 5, green);
  }
}

// Rainwater that filled a hole, coloured by the rock.
void PieceMaker::AddPond(float z, float d) {
  constexpr float halfLength = 44, halfWidth = 8;  // m
  const auto shore = [&](float side) {
    return Line([=, this](float pointZ) {
      const float t = std::clamp((pointZ - z) / halfLength, -1.f, 1.f);
      return At(pointZ, d + side * (0.1f + halfWidth * std::sqrt(1 - t * t)), 0.95f);
    });
  };
  AddBand(*piece.scenery, shore(-1), shore(1), {0x1FA898, Surface::Water}, z - halfLength, z + halfLength);
}

// Small lights on top of the barriers, at short intervals.
void PieceMaker::AddReflectors(float d, float h) {
  for (float z = 5; z < length; z += 10)
    for (float s : {-1.f, 1.f}) {
      SetOrigin(z, s * d, /*onGround=*/false);
      props.Box(Vector3(0, h, 0), Vector3(0.12f, 0.2f, 0.16f), {s > 0 ? 0xF0A020u : 0xE8E4DCu, Surface::Glow});
    }
}

// Posts that give a sense of speed where walls and houses are far away.
void PieceMaker::AddMarkers(float d) {
  PlaceEvery(5, 10, [&](float z) {
    for (float s : {-1.f, 1.f}) {
      if (RampHeight(z, s * d) > 0) continue;  // it would stand on a ramp
      SetOrigin(z, s * d);
      props.Box(Vector3(0), Vector3(0.22f, 1.7f, 0.22f), {0xF4EFE2}, {0xD8402C});
      props.Box(Vector3(0, 1.15f, 0), Vector3(0.26f, 0.3f, 0.26f), {0xFF5A3C, Surface::Glow});
    }
  });
}

// Chevron boards along the outside of a bend: behind the wall or, without room there, on it and above the cars, since cars that
// slide along the wall would drive through them. Tight bends have larger ones, so that they are visible in time at full speed.
void PieceMaker::AddChevrons() {
  const bool isHung = style.closed && area != Area::Cave;
  const float size = !isHung && (shape == Shape::Sweep || shape == Shape::S) ? 1.5f : 1;
  for (float z = 24; z < length - 20; z += 12) {
    const float curvature = Curvature(z);
    if (std::abs(curvature) < 0.0035f) continue;  // nearly straight
    const float outerSide = curvature < 0 ? 1.f : -1.f;
    const float d = outerSide * Widened(style.WallDistance(outerSide) + (isHung ? -1.1f : size), HalfWidth(z));
    props.SetOrigin(At(z, d, isHung ? 3.1f : std::max(GroundHeight(style, z, d), 0.f)), Heading(z));
    if (!isHung) props.Beam(Vector3(0, -0.5f, 0.1f), Vector3(0, 1.3f, 0.1f), 0.14f, {0x3A3F48});
    props.Box(Vector3(0, 1.1f, 0), Vector3(2 * size, 1.3f * size, 0.08f), {0xFFD21E, Surface::Chevron, 0, -outerSide}, {0x3A3F48});
  }
}

// Adds far copies of the scenery without parts that are thinner than a pixel from afar. Glowing parts stay, since they are still
// visible.
void PieceMaker::AddLods(Mesh& scenery) {
  // A copy that saves little isn't worth its memory. For `pixels` see CameraDrawing::SelectDetail.
  constexpr float maxRatio = .8f, pixels = 2.5f;
  Mesh* last = &scenery;
  for (const float minThickness : {.15f, .4f, 1.f}) {  // m
    Owned<Mesh> next(new Mesh);
    for (size_t i = 0; i + 2 < last->triangles.size(); i += 3) {
      const Vertex &a = last->vertices[last->triangles[i]], &b = last->vertices[last->triangles[i + 1]],
                   &c = last->vertices[last->triangles[i + 2]];
      const Vector3 ab = b.position - a.position, ac = c.position - a.position;
      const float longest = std::max({Magnitude(ab), Magnitude(ac), Magnitude(ac - ab)});
      if (a.surface != float(Surface::Glow) && Magnitude(Cross(ab, ac)) < minThickness * longest) continue;
      next->triangles.insert(next->triangles.end(), &last->triangles[i], &last->triangles[i] + 3);
    }
    if (float(next->triangles.size()) > float(last->triangles.size()) * maxRatio) continue;
    next->vertices = last->vertices;
    next->Weld();
    next->gridSize = minThickness * pixels;
    last->nextLod = std::move(next);
    last = last->nextLod.get();
  }
}

}  // namespace content
