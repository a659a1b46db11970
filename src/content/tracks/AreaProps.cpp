#include "content/pictures/Lettering.h"
#include "content/tracks/PieceMaker.h"
#include "content/tracks/Signs.h"

namespace content {

void PieceMaker::Stand(float z, float d, bool onGround) {
  d = Widened(d, HalfWidth(z));
  props.Stand(At(z, d, onGround ? GroundHeight(style, z, d) : 0), std::abs(d) < 60 ? Heading(z) : 0);
}

void PieceMaker::Solid(const Vector3& foot, const Vector3& size) {
  if (std::max(size.x, size.z) < 0.6f) return;  // no pole stops a race car
  piece.boxes.push_back({props.ToPiece(foot + Vector3(0, size.y / 2, 0)), size, props.Yaw()});
}

void PieceMaker::Beat(float first, float step, const std::function<void(float)>& place) {
  for (float z = first; z < length; z += step) place(z);
}

// ---- Parts that several areas share

void PieceMaker::LampPost(float z, int side, float d, float height, uint32_t colour, bool lit) {
  if (Covered(z)) return;
  Stand(z, float(side) * d);
  LampPostHere(side, height, colour, lit);
}

void PieceMaker::LampPostHere(int side, float height, uint32_t colour, bool lit) {
  const float s = float(side);
  const Brush steel{0x4C525C};
  props.Column(Vector3(0), 0.13f, 0.08f, height, 5, steel, false);
  Solid(Vector3(0), Vector3(0.3f, height, 0.3f));
  props.Beam(Vector3(0, height, 0), Vector3(-s * 2.6f, height + 0.5f, 0), 0.12f, steel);
  props.Box(
      Vector3(-s * 2.8f, height + 0.32f, 0), Vector3(1.3f, 0.14f, 0.42f), {colour, lit ? Surface::Glow : Surface::Plain}, steel);
  if (lit) piece.lamps.push_back({props.ToPiece(Vector3(-s * 3, height, 0)), LinearLight(colour) * 2.6f, 20});
}

void PieceMaker::Gantry(float z, uint32_t steel, int signs) {
  float reach = HalfWidth(z) + 3;
  Stand(z, 0, false);
  const Brush metal{steel};
  for (float x : {-reach, reach}) {
    props.Box(Vector3(x, -1, 0), Vector3(0.5f, 8.8f, 0.5f), metal);
    Solid(Vector3(x, 0, 0), Vector3(0.5f, 7, 0.5f));
  }
  for (float h : {6.6f, 7.7f}) props.Beam(Vector3(-reach, h, 0), Vector3(reach, h, 0), 0.22f, metal);
  for (float x = -reach; x < reach - 1; x += reach / 5) {
    props.Beam(Vector3(x, 6.6f, 0), Vector3(x + reach / 10, 7.7f, 0), 0.1f, metal);
    props.Beam(Vector3(x + reach / 10, 7.7f, 0), Vector3(x + reach / 5, 6.6f, 0), 0.1f, metal);
  }
  for (int i = 0; i < signs; ++i) {
    float x = (float(i) - float(signs - 1) / 2) * 6.2f;
    const float words = SignOn(Board::Exit, seed * 3 + uint32_t(i));
    props.Box(Vector3(x, 5.7f, -0.4f), Vector3(5.4f, 2.9f, 0.12f), {i % 2 ? 0x1E4F96u : 0x176B45u, Surface::Sign, words}, metal);
  }
}

void PieceMaker::Tower(float z, float d, Vector3 size, uint32_t colour, float lit) {
  Stand(z, d);
  float kind = dice.Between(0, 1);
  const Brush face{colour, Surface::Facade, kind, lit}, roof{Shade(colour, 0.6f)};
  props.Box(Vector3(0, -0.5f, 0), size, face, roof);
  if (size.y > 30) {
    props.Box(Vector3(0, size.y - 0.5f, 0), Vector3(size.x * 0.6f, size.y * 0.12f, size.z * 0.6f), face, roof);
    if (dice.Chance(0.4f)) props.Beam(Vector3(0, size.y * 1.1f, 0), Vector3(0, size.y * 1.3f, 0), 0.5f, roof);
  }
}

void PieceMaker::Fir(float z, float d, float height) {
  props.Stand(At(z, d, GroundHeight(style, z, d) - 0.3f), dice.Between(0, 1));
  const uint32_t green = Mix(0x24463F, 0x3A6352, dice.Between(0, 1));
  props.Column(Vector3(0), height * 0.03f, height * 0.02f, height * 0.2f, 4, {0x4A3A32}, false);
  for (int i = 0; i < 3; ++i) {
    float foot = height * (0.14f + 0.25f * float(i)), wide = height * (0.24f - 0.055f * float(i)),
          high = height * (0.42f - 0.04f * float(i));
    props.Column(
        Vector3(0, foot, 0), wide, 0.02f, high, 6, {Mix(green, 0xEAF2F8, 0.12f + 0.2f * float(i)), Surface::Leaves}, false);
  }
}

void PieceMaker::Palm(float z, float d, float height) {
  props.Stand(At(z, d, GroundHeight(style, z, d) - 0.2f), dice.Between(0, 3));
  props.Column(Vector3(0), 0.28f, 0.17f, height, 5, {0x6A5848}, false);
  for (int i = 0; i < 8; ++i) {
    float a = 0.785f * float(i) + dice.Between(-0.2f, 0.2f), drop = dice.Between(-0.6f, 0.5f);
    Vector3 out(std::sin(a), 0, std::cos(a)), wide(out.z * 0.42f, 0, -out.x * 0.42f), top(0, height, 0);
    Vector3 middle = top + out * 1.7f + Vector3(0, 0.7f + drop * 0.5f, 0), tip = top + out * 3.4f + Vector3(0, -0.9f + drop, 0);
    const Brush leaf{0x4F6B3A, Surface::Leaves};
    for (float flip : {1.f, -1.f}) {  // both sides of the leaf
      props.Quad(top, middle - wide * flip, tip, middle + wide * flip, leaf);
    }
  }
}

void PieceMaker::Containers(float z, float d, int across, int high) {
  static const uint32_t colours[] = {0xB8472C, 0x2A7480, 0xB8472C, 0xD98A2B, 0x2A7480, 0xC9C4B6, 0x8E3426};
  Stand(z, d);
  for (int i = 0; i < across; ++i) {
    int stack = std::max(1, high - dice.Pick(2));
    for (int level = 0; level < stack; ++level) {
      const uint32_t colour = colours[dice.Pick(7)];
      float x = (d < 0 ? -1.f : 1.f) * float(i) * 2.6f;
      props.Box(Vector3(x + dice.Between(-0.06f, 0.06f), float(level) * 2.62f, dice.Between(-0.15f, 0.15f)),
          Vector3(2.44f, 2.6f, 12.2f), {colour, Surface::Ribbed}, {Shade(colour, 0.9f), Surface::Ribbed});
    }
  }
  Solid(Vector3(0), Vector3(2.5f, 2.6f * float(high), 12.2f));
}

// Who drives below it is still seen from behind.
void PieceMaker::Tree(float z, float d, float crown) {
  constexpr float trunk = 3.6f;
  Stand(z, d);
  props.Column(Vector3(0), 0.16f, 0.12f, trunk + crown * 0.2f, 5, {0x4A3E38}, false);
  Solid(Vector3(0), Vector3(0.4f, trunk, 0.4f));
  const uint32_t shape = seed * 41 + uint32_t(z);
  const float aside = shape % 2 ? 0.22f : -0.22f;
  props.Puff(Vector3(0, trunk + crown * 0.38f, 0), Vector3(1.1f, 0.78f, 1.1f) * crown, shape, {0x45624C, Surface::Leaves}, 8, 5);
  props.Puff(Vector3(aside, trunk / crown + 0.72f, aside) * crown, Vector3(0.72f, 0.6f, 0.72f) * crown, shape + 1,
      {0x527058, Surface::Leaves}, 7, 4);
}

// A quay crane astride the road, its boom out over the water.
void PieceMaker::Crane(float z, int side) {
  constexpr float leg = 14;  // m from the middle: behind the barrier, or who slides along that is stopped dead
  Stand(z, 0, false);
  const Brush paint{0xF0A81E}, dark{0x39424C}, cabin{0xE8E4DA}, tip{0xD8402C};
  float s = float(side);
  for (float w : {-7.f, 7.f}) {
    for (float x : {-leg, leg}) {
      props.Box(Vector3(x, 0, w), Vector3(1.5f, 1.6f, 3.4f), dark);
      props.Box(Vector3(x, 1.6f, w), Vector3(1.5f, 30, 1.5f), paint);
      Solid(Vector3(x, 0, w), Vector3(1.5f, 8, 3.4f));
    }
    props.Beam(Vector3(-leg, 13, w), Vector3(leg, 13, w), 1.2f, paint);
    props.Beam(Vector3(-leg, 13.5f, w), Vector3(leg, 31, w), 0.6f, paint);
    props.Beam(Vector3(leg * s, 31, w * 0.6f), Vector3(5 * s, 47, 0), 0.8f, paint);
  }
  for (float x : {-leg, leg}) {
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

void PieceMaker::Ship(float z) {
  props.Stand(At(z, 46, -2.5f));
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
  static const uint32_t colours[] = {0xB8472C, 0x2A7480, 0xD98A2B, 0xC9C4B6, 0x2A7480};
  for (float row = -30; row < 44; row += 13)
    for (float x : {-9.f, 0.f, 9.f}) {
      const uint32_t colour = colours[dice.Pick(5)];
      props.Box(Vector3(x, 12, row), Vector3(8.6f, 2.6f * float(2 + dice.Pick(4)), 12.2f), {colour, Surface::Ribbed},
          {colour, Surface::Ribbed});
    }
}

// Another road, from one edge of sight to the other.
void PieceMaker::Overpass(float z, float high, float ground) {
  const Brush concrete{0xB8ACA8, Surface::Concrete};
  piece.bridges.push_back({z, high + 8});
  Stand(z, 0, false);
  props.Box(Vector3(0, high, 0), Vector3(260, 1.4f, 11), concrete);
  for (float w : {-5.3f, 5.3f}) props.Box(Vector3(0, high + 1.4f, w), Vector3(260, 0.8f, 0.4f), concrete);
  for (float x = -110; x <= 110; x += 44) {
    props.Box(Vector3(x, ground, 0), Vector3(2.6f, high - 2.5f - ground, 3), concrete);
    props.Box(Vector3(x, high - 2.5f, 0), Vector3(3, 2.5f, 9), concrete);
  }
  for (float x = -100; x < 110; x += 25) {
    props.Beam(Vector3(x, high + 1.4f, 5.2f), Vector3(x, high + 7.5f, 5.2f), 0.18f, {0x4C525C});
    props.Box(Vector3(x, high + 7.4f, 4.4f), Vector3(0.5f, 0.16f, 1.5f), {0xFFD9A0, Surface::Glow});
  }
}

// A steel footbridge from bank to bank.
void PieceMaker::Truss(float z) {
  const Brush steel{0x2F7F86}, deck{0xB8AC94};
  piece.bridges.push_back({z, 15.5f});
  Stand(z, 0, false);
  props.Box(Vector3(2, 10.6f, 0), Vector3(92, 0.4f, 4.4f), deck);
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

// Columns with platforms, and the lamps that stay on all night.
void PieceMaker::Refinery(float z, float d) {
  const Brush steel{0x4E5658}, pale{0xB9B4A4}, rust{0xB4582E}, green{0x5C7A6E};
  Stand(z, d);
  float last = 0;
  for (int i = 0; i < 4; ++i) {
    float x = float(i % 2) * 7 + dice.Between(-1, 1), w = float(i / 2) * 9 + dice.Between(-1, 1), radius = dice.Between(1, 1.9f),
          high = dice.Between(13, 30);
    if (d < 0) x = -x;
    props.Column(Vector3(x, 0, w), radius, radius, high, 9, i == 1 ? rust : i == 2 ? green : pale);
    for (float h = 5; h < high; h += 6.5f) {
      props.Box(Vector3(x, h, w), Vector3(radius * 3.1f, 0.25f, radius * 3.1f), steel);
      if (i % 2 == 0)
        props.Box(Vector3(x - radius * 1.5f, h + 1, w - radius * 1.5f), Vector3(0.3f, 0.3f, 0.3f), {0xFFA850, Surface::Glow});
    }
    if (i) props.Pipe(Vector3(x, high * 0.7f, w), Vector3(d < 0 ? -3.f : 3.f, last * 0.7f, 4), 0.35f, 6, steel);
    last = high;
  }
  props.Box(Vector3(d < 0 ? -3.f : 3.f, 0, 4), Vector3(16, 3, 0.6f), steel);
}

void PieceMaker::CoolingTower(float z, float d) {
  props.Stand(At(z, d, 0));
  const Brush shell{0xB4ACA0};
  props.Column(Vector3(0), 27, 18, 36, 16, shell, false);
  props.Column(Vector3(0, 36, 0), 18, 20, 20, 16, shell, false);
  for (int puff = 0; puff < 4; ++puff)
    props.Puff(Vector3(float(puff) * 10, 60 + float(puff) * 9, 0), Vector3(36 + 8 * float(puff), 24 + 3 * float(puff), 34),
        dice.Next(), {0xDCD2C4, Surface::Leaves});
}

// A quick beat of small lights on top of the barriers.
void PieceMaker::Reflectors(float d, float h) {
  for (float z = 5; z < length; z += 10)
    for (float s : {-1.f, 1.f}) {
      Stand(z, s * d, false);
      props.Box(Vector3(0, h, 0), Vector3(0.12f, 0.2f, 0.16f), {s > 0 ? 0xF0A020u : 0xE8E4DCu, Surface::Glow});
    }
}

// Boards along the outside of a bend.
void PieceMaker::Chevrons() {
  for (float z = 24; z < length - 20; z += 12) {
    float bank = Banking(z);
    if (std::abs(bank) < 0.035f) continue;
    float outer = bank > 0 ? 1.f : -1.f;  // the raised side
    Stand(z, outer * (HalfWidth(z) + (style.closed ? 1.1f : 2.1f)), false);
    props.Beam(Vector3(0, -0.5f, 0.1f), Vector3(0, 1.3f, 0.1f), 0.14f, {0x3A3F48});
    props.Box(Vector3(0, 1.1f, 0), Vector3(2, 1.3f, 0.08f), {0xFFD21E, Surface::Chevron, 0, -outer}, {0x3A3F48});
  }
}

// ---- What a shape asks for, in every area

void PieceMaker::MakeShape() {
  Chevrons();
  if (coverTo > 0) MakeGallery();
  if (shape == Shape::Fork) MakeIsland();
  if (shape == Shape::Jump) {
    // The edge to aim for, a little above the road so that they never meet.
    auto edge = [this](float d) { return Line([this, d](float z) { return At(z, d, Lift(z) + 0.06f); }); };
    for (float d = -halfRoad; d < halfRoad; d += 4)
      Band(*piece.scenery, edge(d), edge(d + 4), {0xFFC81E, Surface::Hazard}, lip - 4, lip);
  }
  if (shape == Shape::Jump)
    for (float s : {-1.f, 1.f}) {
      Stand(lip - 2, s * (halfRoad + 0.4f), false);
      props.Box(Vector3(0, 0, 0), Vector3(0.5f, 5, 0.5f), {0xFFD21E, Surface::Hazard});
      props.Box(Vector3(0, 5, 0), Vector3(0.7f, 0.5f, 0.7f), {0xFF5A3C, Surface::Glow});
    }
  if (shape == Shape::Chicane)
    for (int i = 0; i < 3; ++i) MakeDeflector(60 + 40 * float(i), i % 2 ? 1.f : -1.f);
}

// A barrier that leads from the wall into the road. Who hits it slides along.
void PieceMaker::MakeDeflector(float z, float s) {
  const float wall = s < 0 ? style.left[style.leftWall].d : style.right[style.rightWall].d, inner = halfRoad - 4;
  const Vector3 from = At(z + 17 - 2.75f * (wall - inner), s * wall), to = At(z + 17, s * inner);
  const float reach = Distance(from, to), yaw = std::atan2(to.x - from.x, to.z - from.z);
  props.Stand(from, yaw);
  Solid(Vector3(0, 0, reach / 2), Vector3(0.7f, 1.1f, reach));
  const float beside = reach * (wall - halfRoad) / (wall - inner);  // of it is not on the road: nobody flies behind that
  Solid(Vector3(0, 0, beside / 2), Vector3(0.7f, 8, beside));
  constexpr int blocks = 7;
  for (int block = 0; block < blocks; ++block)
    props.Box(Vector3(0, 0, (float(block) + 0.5f) * reach / blocks), Vector3(0.7f, 1.1f, reach / blocks - 0.12f),
        {block % 2 ? 0xEDEAE2u : 0xD8402Cu}, {0xEDEAE2});
  Stand(z + 16, s * (halfRoad - 3), false);
  props.Box(Vector3(0, 1.3f, 0), Vector3(3.6f, 1.4f, 0.1f), {0xFFD21E, Surface::Chevron, 0, -s}, {0x3A3F48});
  for (float x : {-1.3f, 1.3f}) props.Beam(Vector3(x, 0, 0.1f), Vector3(x, 1.4f, 0.1f), 0.12f, {0x3A3F48});
}

// Low, and cars slide along it; solid as high as what it leads them past, and so far behind that nobody is fast enough to get
// through it and meet that all the same.
void PieceMaker::MakeRail(float z, float d, float turn, float size, float high, const Brush& brush) {
  constexpr float wide = 0.3f, solid = 2;  // m
  props.Stand(At(z, d, 0), Heading(z) + turn);
  props.Box(Vector3(0, -0.5f, 0), Vector3(wide, 1.4f, size), brush);
  Solid(Vector3(std::copysign((solid - wide) / 2, d), 0, 0), Vector3(solid, high, size));
}

void PieceMaker::MakeIsland() {
  auto half = [this](float z) { return std::max(0.f, HalfWidth(z) - halfRoad - 3) * 1.1f; };
  float from = 0, to = 0;
  for (float z : rows)
    if (half(z) > 0.3f) {
      from = from > 0 ? from : z;
      to = z;
    }
  const bool cold = area == Area::Mountain || area == Area::Ice;
  const Brush kerb{0xE8E2D4, Surface::Kerb, 1}, paving = cold ? Brush{0xD6E0EA, Surface::Snow} : Brush{0x9A927E, Surface::Concrete};
  auto line = [&](float s, float shrink, float h) {
    return Line([=, this](float z) { return At(z, s * std::max(0.05f, half(z) - shrink), h); });
  };
  Band(*piece.scenery, line(-1, 0, 0), line(-1, 0.25f, 0.8f), kerb, from, to);
  Band(*piece.scenery, line(-1, 0.25f, 0.8f), line(1, 0.25f, 0.8f), paving, from, to);
  Band(*piece.scenery, line(1, 0.25f, 0.8f), line(1, 0, 0), kerb, from, to);
  for (float side : {-1.f, 1.f}) {
    const Line foot = line(side, 0.4f, -1), top = line(side, 0.4f, 1.5f);
    Band(*piece.walls, side < 0 ? foot : top, side < 0 ? top : foot, {0}, from, to);
  }
  piece.screens.push_back({At(from - 2, 0, 3), Vector3(7, 8, 1), Heading(from)});
  piece.noses.push_back({At(from, 0, 3), Vector3(9, 6, 44), Heading(from)});
  Stand(from + 1, 0, false);
  props.Column(Vector3(0), 0.9f, 0.9f, 1.1f, 8, {0xFFD21E, Surface::Hazard});
  props.Beam(Vector3(0, 0, 0.5f), Vector3(0, 2.4f, 0.5f), 0.16f, {0x3A3F48});
  props.Box(Vector3(-1.1f, 2.2f, 0.4f), Vector3(2, 1.5f, 0.1f), {0xFFD21E, Surface::Chevron, 0, -1}, {0x3A3F48});
  props.Box(Vector3(1.1f, 2.2f, 0.4f), Vector3(2, 1.5f, 0.1f), {0xFFD21E, Surface::Chevron, 0, 1}, {0x3A3F48});
  for (float z = from + 24; z < to - 16; z += 20) {
    Stand(z, 0, false);
    if (style.closed) {
      props.Box(Vector3(0, 0.7f, 0), Vector3(1.2f, area == Area::Cave ? 13 : 7, 1.8f), {0x8E9294, Surface::Concrete});
      continue;
    }
    props.Column(Vector3(0, 0.7f, 0), 0.16f, 0.1f, 9, 5, {0x4C525C}, false);
    props.Box(Vector3(0, 9.6f, 0), Vector3(3.6f, 0.16f, 0.5f), {0xFFE3B0, Surface::Glow}, {0x4C525C});
  }
}

// A roof on one closed wall and a row of pillars: dark and light in turn.
void PieceMaker::MakeGallery() {
  const bool cold = area == Area::Mountain || area == Area::Ice;
  const Brush wall{cold ? 0x8C98A8u : 0xB3A68Fu, Surface::Concrete},
      roof{cold ? 0xE4EDF4u : 0x9C917Cu, cold ? Surface::Snow : Surface::Concrete};
  constexpr float in = 9.9f, out = 10.9f, low = 6.3f, high = 7.5f;
  Strip({-in, high - 0.8f}, {-in, -0.5f}, wall, coverFrom, coverTo);
  Strip({-out, -0.5f}, {-out, high}, wall, coverFrom, coverTo);
  Strip({in, low}, {-in, low}, wall, coverFrom, coverTo);
  Strip({-out, high}, {out, high}, roof, coverFrom, coverTo);
  Strip({out, high}, {out, low}, wall, coverFrom, coverTo);
  Strip({in, low}, {in, low - 0.01f}, wall, coverFrom, coverTo);
  Strip({out, low}, {in, low}, wall, coverFrom, coverTo);
  for (float z = coverFrom; z <= coverTo; z += 10) {
    Stand(z, 0, false);
    props.Box(Vector3(10.4f, -0.5f, 0), Vector3(0.9f, low + 0.6f, 1.2f), wall);
    Solid(Vector3(10.4f, 0, 0), Vector3(0.9f, low, 1.2f));
  }
  for (float z = coverFrom + 5; z < coverTo; z += 10) {
    MakeRail(z, 9.85f, 0, 10.3f, low, wall);  // leads cars past the pillars
    props.Stand(At(z, -in, 0), Heading(z));
    Solid(Vector3(-0.15f, 0, 0), Vector3(0.3f, low, 10.3f));
  }
  for (float side : {-1.f, 1.f})  // whoever drives beside the road, where there is room, is led in
    if ((side < 0 ? style.left[style.leftWall] : style.right[style.rightWall]).d > in - 0.2f)
      MakeRail(coverFrom - 11, side * 14.8f, side * -0.45f, 24, low, wall);
  for (float z : {coverFrom, coverTo}) {
    Stand(z, 0, false);
    props.Box(Vector3(0, low - 0.1f, 0), Vector3(23, 1.9f, 1), {0xE0B030, Surface::Hazard}, wall);
    props.Box(Vector3(-10.8f, -0.5f, 0), Vector3(1.6f, low + 0.4f, 1), wall);
  }
  for (float z = coverFrom + 10; z < coverTo; z += 20) {
    Stand(z, 0, false);
    for (float d : {-6.f, 5.f}) {
      props.Box(Vector3(d, low - 0.2f, 0), Vector3(0.5f, 0.18f, 3), {0xFFC27A, Surface::Glow});
      piece.lamps.push_back({At(z, d, low - 0.6f), LinearLight(0xFFC27A) * 1.7f, 17});
    }
  }
  MakeRoof(low, coverFrom, coverTo);
  MakeShade({{-out, 0}, {-out, high}, {out, high}}, coverFrom, coverTo);
  piece.tunnels.push_back({At((coverFrom + coverTo) / 2, 0, 3), {24, 8, coverTo - coverFrom}, 0});
}

// ---- The places: posts near the road, one landmark in the middle, the skyline behind

void PieceMaker::MakeProps() {
  switch (area) {
    case Area::River: River(); break;
    case Area::Docks: Docks(); break;
    case Area::Downtown: Downtown(); break;
    case Area::Freeway: Freeway(); break;
    case Area::Industry: Industry(); break;
    case Area::Quarry: Quarry(); break;
    case Area::RaisedFreeway: RaisedFreeway(); break;
    case Area::Tunnel: Tunnel(); break;
    case Area::Mountain: Mountain(); break;
    case Area::Bunker: Bunker(); break;
    case Area::Cave: Cave(); break;
    case Area::Ice: Ice(); break;
    default: break;
  }
}

// Round arches, with lamps along the top.
void PieceMaker::ArchBridge(float z) {
  const Brush concrete{0xD6C4A6, Surface::Concrete}, rail{0x4F6A70};
  piece.bridges.push_back({z, 18});
  Stand(z, 0, false);
  props.Box(Vector3(2, 11.6f, 0), Vector3(104, 1.5f, 11), concrete);
  for (float end : {-36.f, 42.f}) props.Box(Vector3(end, 7.5f, 0), Vector3(9, 4.2f, 10), concrete);
  for (float w : {-5.2f, 5.2f}) {
    props.Box(Vector3(2, 13.1f, w), Vector3(104, 1, 0.4f), concrete);
    for (float x = -30; x <= 34; x += 8) {
      props.Beam(Vector3(x, 14, w), Vector3(x, 17.5f, w), 0.14f, rail);
      props.Box(Vector3(x, 17.4f, w), Vector3(0.5f, 0.6f, 0.5f), {0xFFE0A8, Surface::Glow});
    }
  }
  for (float pier : {-16.f, 21.f}) props.Box(Vector3(pier, -0.5f, 0), Vector3(2, 12.2f, 9), concrete);  // behind the walls
  for (int i = 0; i < 8; ++i) {  // the arch between the piers
    float a = 3.14159f * float(i) / 8, b = 3.14159f * float(i + 1) / 8;
    auto on = [](float angle, float w) { return Vector3(2.6f - std::cos(angle) * 17.6f, 6.6f + std::sin(angle) * 4.6f, w); };
    props.Quad(on(a, -4.5f), on(b, -4.5f), on(b, 4.5f), on(a, 4.5f), concrete);
    Vector3 left = on(a, -4.5f), right = on(b, -4.5f);
    props.Quad(left, Vector3(left.x, 11.7f, -4.5f), Vector3(right.x, 11.7f, -4.5f), right, concrete);
  }
}

void PieceMaker::River() {
  if (dice.Chance(0.65f)) ArchBridge(Landmark(0.62f));
  else Truss(Landmark(0.62f));
  Beat(10, 20, [&](float at) { LampPost(at, -1, 27.6f, 7, 0xFFE0A8, false); });
  // Painted panels on the bank, a hand's breadth proud of it.
  for (float from = dice.Between(20, 40); from < length - 50; from += dice.Between(60, 90)) {
    auto on = [&](float z, float d) { return At(z, -d, (d - 15) * 8.5f / 12 + 0.12f); };
    float to = from + dice.Between(20, 34);
    props.Stand(Vector3(0));
    const Brush paint{0xE8D8B4, Surface::Mural, float(dice.Pick(90))};
    for (float z = from; z < to; z += 4) props.Quad(on(z, 16.5f), on(z, 23.5f), on(z + 4, 23.5f), on(z + 4, 16.5f), paint);
  }
  for (int i = 0; i < 9; ++i) {
    int side = dice.Chance(0.5f) ? 1 : -1;
    Palm(dice.Between(8, length - 8), float(side) * dice.Between(36, 44), dice.Between(9, 15));
  }
  for (int i = 0; i < 10; ++i) {
    float s = i % 2 ? 1.f : -1.f;
    Tower(float(i) * length / 10 + 8, s * dice.Between(62, 80), {dice.Between(16, 26), dice.Between(9, 26), dice.Between(14, 24)},
        Mix(0xC8A37C, 0x8E8C92, dice.Between(0, 1)), 0.15f);
  }
}

void PieceMaker::Docks() {
  const float crane = Landmark(0.5f);
  Crane(crane, 1);
  Ship(length * 0.45f);
  for (float z = 12; z < length - 6; z += 14) {
    if (dice.Chance(0.85f)) Containers(z, -16.5f, 3, 2 + dice.Pick(3));
    if (std::abs(z - crane) > 20 && dice.Chance(0.6f)) Containers(z, 17.5f, 2, 1 + dice.Pick(3));
  }
  for (float z = 16; z < length; z += 40) Containers(z, -34, 4, 5);
  Beat(10, 20, [&](float z) {
    Stand(z, 12.2f);
    props.Column(Vector3(0), 0.2f, 0.2f, 1, 6, {0xE2B22C, Surface::Hazard});
  });
  Beat(30, 40, [&](float z) { LampPost(z, -1, 12.4f, 11, 0xE8EEF2, false); });
}

static const char* NeonWord(int letters, uint32_t choice) {
  static constexpr const char* words[][4] = {{"BAR", "GYM", "SPA", "PHO"}, {"CLUB", "FOOD", "TAXI", "ROCK"},
      {"HOTEL", "DINER", "RAMEN", "DISCO"}, {"ARCADE", "CINEMA", "CASINO", "GARAGE"}};
  return words[letters - 3][choice % 4];
}

// Of tubes, to be read by who drives along the street. foot: the middle of its lower edge
void PieceMaker::NeonLetter(char letter, const Vector3& foot, uint32_t colour) {
  constexpr float high = 1.4f, tube = 0.3f, unit = high / 14;
  for (const std::vector<Vector2>& stroke : Lettering::Strokes(letter))
    for (size_t i = 0; i + 1 < stroke.size(); ++i) {
      auto at = [&](Vector2 p) { return foot + Vector3((p.x - 5) * unit, high - p.y * unit, 0); };
      const Vector3 from = at(stroke[i]), to = at(stroke[i + 1]), along = Normalized(to - from) * (tube / 2),
                    aside(-along.y, along.x, 0);
      props.Quad(from - along + aside, to + along + aside, to + along - aside, from - along - aside, {colour, Surface::Glow});
    }
}

void PieceMaker::Downtown() {
  static const uint32_t glass[] = {0x3C5878, 0x50607E, 0x2F4A66, 0x6A5E70, 0x7C6A66},
                        neon[] = {0xFF4FA0, 0xFFB02E, 0x35D8FF, 0xFF5A3C};
  for (int side : {-1, 1})
    for (float z = 0; z < length - 10;) {
      float deep = dice.Between(20, 34), high = dice.Between(22, 88);
      if (z + deep > length) deep = length - z;
      float wide = dice.Between(20, 30);
      Tower(z + deep / 2, float(side) * (15.5f + wide / 2), {wide, high, deep - 1.5f}, glass[dice.Pick(5)], 0.45f);
      if (dice.Chance(0.6f)) {
        Stand(z + 4, float(side) * 14.6f, false);
        int letters = 3 + dice.Pick(4);
        float x = -float(side) * 1.3f;
        const uint32_t light = neon[dice.Pick(4)];
        constexpr float low = 8.8f;  // m: who flies from a ramp onto the pavement takes the camera along below it
        props.Box(Vector3(x, low, 0), Vector3(2.4f, float(letters) * 1.9f + 0.5f, 0.4f), {Mix(0x1A1C28, light, 0.3f)}, {0x1A1C28});
        const char* word = NeonWord(letters, seed + uint32_t(z));
        for (int letter = letters; letter-- > 0; ++word)  // some have grown weak
          NeonLetter(
              *word, Vector3(x, low + .4f + float(letter) * 1.9f, -0.22f), Shade(light, std::min(1.f, dice.Between(0.8f, 1.6f))));
      }
      z += deep;
      if (!dice.Chance(0.25f)) continue;
      constexpr int blocks = 6;  // close a side street, 2 m each
      for (int block = 0; block < blocks; ++block) {
        Stand(z + 2 * float(block) + 1, float(side) * 13.9f);
        props.Box(Vector3(0), Vector3(0.6f, 1, 1.9f), {block % 2 ? 0xEDEAE2u : 0xD8402Cu});
      }
      z += 2 * blocks;
    }
  Beat(10, 20, [&](float z) {
    for (int side : {-1, 1}) LampPost(z, side, 9.4f, 8, 0xFFCF8A, true);
  });
  Beat(20, 20, [&](float z) {
    for (float s : {-1.f, 1.f}) {
      const float crown = dice.Between(2.8f, 3.7f);
      if (Covered(z)) continue;
      Tree(z, s * 11.2f, crown);
      Stand(z + 5, s * 9.2f);
      props.Box(Vector3(0), Vector3(0.2f, 0.9f, 0.2f), {0x2C3038});
    }
  });
  Stand(Landmark(0.55f), 0, false);
  props.Box(Vector3(0, 14, 0), Vector3(34, 5, 6), {0x3C5878, Surface::Facade, 0.3f, 0.8f}, {0x39424C});
  Gantry(Landmark(0.25f), 0x39424C, 2);
}

void PieceMaker::Freeway() {
  Reflectors(9.72f, 0.95f);
  if (dice.Chance(0.4f) && Landmark(0.85f) == length * 0.85f) Overpass(length * 0.85f, 8.2f, -3);
  Gantry(Landmark(0.5f), 0x8A8F94, 3);
  Beat(10, 40, [&](float z) { LampPost(z, -1, 9.75f, 11, 0xF2EBDC, false); });
  Beat(10, 20, [&](float z) {
    Stand(z, 11.4f);
    props.Box(Vector3(0), Vector3(0.16f, 1.2f, 0.16f), {0xF2EEE4}, {0xD8402C});
  });
  for (int i = 0; i < 44; ++i) {
    int side = i % 2 ? 1 : -1;
    float z = dice.Between(4, length - 4), d = float(side) * (side > 0 ? dice.Between(12.5f, 44) : dice.Between(29, 90));
    if (i % 9 == 0) Palm(z, d, dice.Between(8, 13));
    else {
      Stand(z, d);
      float size = dice.Between(0.8f, 2.4f);
      props.Rock(Vector3(0, -0.2f, 0), Vector3(size * 1.5f, size, size * 1.4f), dice.Next(),
          i % 4 ? Brush{i % 3 ? 0x64764Au : 0x8A8C50u, Surface::Leaves} : Brush{0xA5704E, Surface::Strata});
    }
  }
  for (int i = 0; i < 3; ++i) {  // table mountains
    float high = dice.Between(38, 70);
    props.Stand(At(dice.Between(20, length - 20), (i % 2 ? 1.f : -1.f) * dice.Between(170, 270), 4));
    props.Rock(Vector3(0), Vector3(high * 1.7f, high * 0.5f, high * 1.5f), dice.Next(), {0xA87850, Surface::Ground});
    props.Column(Vector3(0, high * 0.3f, 0), high * 0.52f, high * 0.44f, high * 0.5f, 9, {0xA8623F, Surface::Strata});
  }
  Stand(length * 0.22f, 21);
  props.Beam(Vector3(0), Vector3(0, 8, 0), 0.6f, {0x5A5550});
  static const uint32_t posters[] = {0xD8572A, 0x1C7C8C, 0x7A2E6E, 0x2C5AA8};
  props.Box(Vector3(0, 7, 0), Vector3(12, 5, 0.5f), {posters[seed % 4], Surface::Sign, SignOn(Board::Advert, seed)}, {0x5A5550});
}

void PieceMaker::Industry() {
  const Brush rust{0xC4622D}, pale{0xBDB59C}, steel{0x56605C}, tank{0xD3CBB4};
  Reflectors(11.9f, 0.9f);
  // Pipes beside the road, and over it on a frame.
  for (float z = 0; z < length; z += 20)
    for (int i = 0; i < 3; ++i) {
      float d = -15 - 1.5f * float(i), h = 3.4f + 0.9f * float(i % 2);
      props.Stand(Vector3(0));
      props.Pipe(At(z, d, h), At(z + 20, d, h), 0.55f, 8, i == 1 ? rust : pale);
    }
  Beat(10, 20, [&](float z) {
    Stand(z, -16.5f);
    for (float x : {-1.9f, 1.9f}) props.Beam(Vector3(x, 0, 0), Vector3(x, 2.7f, 0), 0.34f, steel);
    props.Beam(Vector3(-2.2f, 2.6f, 0), Vector3(2.2f, 2.6f, 0), 0.34f, steel);
    LampPost(z, 1, 12.2f, 8, 0xFFD08A, true);
  });
  float z = Landmark(0.55f);
  const float high = shape == Shape::Jump ? 17 : 12;  // m: who flies below it takes the camera along
  Stand(z, 0, false);
  for (float x : {-13.5f, 14.f})
    for (float w : {-2.f, 2.f}) {
      props.Beam(Vector3(x, 0, w), Vector3(x, high + 2.4f, w), 0.45f, steel);
      Solid(Vector3(x, 0, w), Vector3(0.5f, 8, 0.5f));
    }
  for (float w : {-2.f, 2.f}) props.Beam(Vector3(-18, high, w), Vector3(20, high, w), 0.4f, steel);
  for (int i = 0; i < 3; ++i) {
    const Brush& coat = i == 1 ? pale : rust;
    float w = float(i) * 1.4f - 1.4f;
    props.Pipe(Vector3(-20, high + 0.8f, w), Vector3(24, high + 0.8f, w), 0.6f, 8, coat);
    for (float end : {-20.f, 24.f}) props.Column(Vector3(end, 0, w), 0.6f, 0.6f, high + 1.4f, 8, coat);
  }
  piece.bridges.push_back({z, high + 2});
  for (float at = 20; at < length - 30; at += 84) {
    Refinery(at, 18);
    Refinery(at + 40, -24);
  }
  CoolingTower(length * 0.35f, dice.Chance(0.5f) ? 120.f : -130.f);
  for (int i = 0; i < 3; ++i) {
    Stand(46 + float(i) * 62, 34);
    float radius = dice.Between(7, 10), high = dice.Between(9, 17);
    props.Column(Vector3(0), radius, radius, high, 14, {i % 2 ? 0xC4622Du : 0xD3CBB4u, Surface::Ribbed}, true);
    props.Column(Vector3(0, high, 0), radius, 0.2f, 1.8f, 14, tank, false);
  }
  for (int i = 0; i < 2; ++i) {
    Stand(40 + float(i) * length / 2, -48 - dice.Between(0, 20));
    float high = dice.Between(34, 58);
    props.Column(Vector3(0), 2.4f, 1.5f, high, 10, {0xBDB59C});
    for (int ring = 1; ring < 4; ++ring)
      props.Column(Vector3(0, high - 2.6f * float(ring) * 2, 0), 1.95f, 1.9f, 2.4f, 10, {0xC4472D}, false);
    for (int puff = 0; puff < 4; ++puff)
      props.Puff(Vector3(float(puff) * 4.5f, high + 3 + float(puff) * 3.8f, float(puff)), Vector3(5.5f + 2.8f * float(puff)),
          dice.Next(), {0xEAE0CC, Surface::Leaves});
  }
}

void PieceMaker::Quarry() {
  const Brush steel{0x4D5560}, yellow{0xF0B429};
  for (int i = 0; i < 14; ++i) {
    float s = dice.Chance(0.5f) ? 1.f : -1.f, size = dice.Between(0.8f, 3.4f);
    Stand(dice.Between(4, length - 4), s * dice.Between(13.5f, 17));
    props.Rock(Vector3(0, -0.2f, 0), Vector3(size * 1.3f, size, size), dice.Next(), {0xC98643, Surface::Strata});
  }
  Beat(10, 20, [&](float z) {
    for (float s : {-1.f, 1.f}) {
      Stand(z, s * 11);
      props.Box(Vector3(0), Vector3(0.24f, 1.8f, 0.24f), {0xF4EFE2}, {0xD8402C});
      props.Box(Vector3(0, 1.3f, 0), Vector3(0.28f, 0.3f, 0.28f), {0xFF5A3C, Surface::Glow});
    }
  });
  // Conveyor over the road.
  float z = Landmark(0.55f);
  Stand(z, 0, false);
  props.Beam(Vector3(-44, 7, 0), Vector3(48, 23.5f, 0), 2.2f, yellow);
  props.Beam(Vector3(-44, 8.6f, 0), Vector3(48, 25.1f, 0), 1.2f, steel);
  for (float x : {-30.f, -12.5f, 12.5f})
    for (float w : {-1.6f, 1.6f}) props.Beam(Vector3(x + w, -0.5f, w * 1.6f), Vector3(x, 14.6f + x * 0.18f, w * 0.4f), 0.5f, steel);
  for (float heap : {-26.f, -31.f}) {
    Stand(z + heap + 50, heap);
    props.Column(Vector3(0, -0.3f, 0), 8, 0.3f, 5.6f, 12, {0xE0AE68, Surface::Ground}, false);
  }
  // Dump truck on the floor.
  Stand(length * 0.28f, -24);
  props.Box(Vector3(0, 1.2f, 0), Vector3(4.6f, 1.2f, 9), steel);
  props.Box(Vector3(0, 2.4f, -1.2f), Vector3(5.4f, 2.6f, 6.4f), yellow);
  props.Box(Vector3(0, 2.4f, 3.4f), Vector3(4.6f, 3, 2), yellow);
  for (float x : {-2.3f, 2.3f})
    for (float w : {-2.8f, 3.f}) props.Pipe(Vector3(x - 0.6f, 1.4f, w), Vector3(x + 0.6f, 1.4f, w), 1.4f, 10, {0x2A2C30});
}

void PieceMaker::RaisedFreeway() {
  const Brush concrete{0xB8ACA8, Surface::Concrete};
  Beat(10, 20, [&](float z) {
    for (int side : {-1, 1}) LampPost(z, side, 9.75f, 9, 0xFFD9A0, true);
  });
  Beat(20, 40, [&](float z) {
    props.Stand(At(z, 0, -26));
    props.Box(Vector3(0), Vector3(4, 23, 2.4f), concrete);
  });
  Reflectors(9.72f, 0.75f);
  Gantry(Landmark(0.4f), 0x5A5A66, 3);
  if (shape != Shape::Tunnel) Overpass(length * 0.82f, 9.5f, -26);
  for (int side : {-1, 1})
    for (float z = 8; z < length; z += 26) {  // roofs to look down on
      float high = dice.Between(12, 21);
      props.Stand(At(z, float(side) * dice.Between(20, 24), -25));
      props.Box(Vector3(0), Vector3(14, high, 18), {Mix(0x7C7088, 0xB08C78, dice.Between(0, 1)), Surface::Facade, 0.7f, 0.3f},
          {0x9A8A88});
      props.Box(Vector3(dice.Between(-3, 3), high, dice.Between(-5, 5)), Vector3(3, 1.6f, 2.4f), {0xB0A8A4});
    }
  for (int side : {-1, 1})
    for (float z = 12; z < length; z += 40) {
      float near = dice.Between(44, 56), high = dice.Between(18, 46);
      props.Stand(At(z, float(side) * near, -25));
      props.Box(Vector3(0), Vector3(dice.Between(18, 28), high, dice.Between(18, 28)),
          {Mix(0x6C6484, 0xA88478, dice.Between(0, 1)), Surface::Facade, dice.Between(0, 1), 0.35f}, {0x8A7C80});
      props.Stand(At(z + 10, float(side) * (near + 50), -25));
      props.Box(Vector3(0), Vector3(26, dice.Between(16, 74), 26),
          {Mix(0x5C5A7C, 0x98787C, dice.Between(0, 1)), Surface::Facade, dice.Between(0, 1), 0.3f}, {0x8A7C80});
    }
}

void PieceMaker::Tunnel() {
  for (float z = -30; z < length + 40; z += 20)
    for (float d : {-5.f, 5.f})
      piece.lamps.push_back(
          {At(z, d * HalfWidth(z) / halfRoad, style.lampHeight - 0.7f), LinearLight(style.lampColour) * 4.6f, 15});
  Beat(10, 20, [&](float z) {
    Stand(z, 0, false);
    for (float d : {-5.f, 5.f})
      props.Box(
          Vector3(d * HalfWidth(z) / halfRoad, style.lampHeight - 0.2f, 0), Vector3(0.6f, 0.2f, 3.6f), {0xFFC98A, Surface::Glow});
  });
  Beat(20, 20, [&](float z) {
    Stand(z, 0, false);
    for (float s : {-1.f, 1.f})
      props.Box(Vector3(s * (10.25f + Wider(z)), 0, 0), Vector3(0.5f, 5.2f, 0.7f), {0xE4DCCC, Surface::Concrete});
  });
  for (float d : {-9.1f, 9.1f})
    for (float h : {5.6f, 5.95f}) {
      props.Stand(Vector3(0));
      for (float z = 0; z < length; z += 10)
        props.Pipe(At(z, Widened(d, HalfWidth(z)), h), At(z + 10, Widened(d, HalfWidth(z + 10)), h), 0.12f, 5, {0x4C525C});
    }
  Beat(40, 60, [&](float z) {
    float s = dice.Chance(0.5f) ? 1.f : -1.f;
    Stand(z, s * 10, false);
    props.Box(Vector3(s * 0.3f, 0.3f, 0), Vector3(0.5f, 3.2f, 3), {0xE8ECE4});  // a way out
    props.Box(Vector3(s * 0.25f, 0.3f, 0), Vector3(0.5f, 2.7f, 2.2f), {0x2FB070});
    props.Box(Vector3(s * 0.1f, 3.7f, 0), Vector3(0.5f, 0.6f, 1.8f), {0x1FB060, Surface::Glow});
  });
  float z = length * 0.5f;
  Stand(z, 0, false);
  for (float d : {-3.f, 3.f}) props.Pipe(Vector3(d, 6.3f, -1.8f), Vector3(d, 6.3f, 1.8f), 0.75f, 12, {0x4C525C}, true);
}

void PieceMaker::Mountain() {
  const Brush steel{0x59636F};
  for (int i = 0; i < 44; ++i) {
    int side = i % 3 ? 1 : -1;
    float d = side > 0 ? dice.Between(15, 70) : -(i % 2 ? dice.Between(17.5f, 21) : dice.Between(32, 60));
    Fir(dice.Between(2, length - 2), d, dice.Between(8, 17));
  }
  // Guard rail over the drop.
  Strip({10.4f, 0.5f}, {10.3f, 0.95f}, {0xB9C3CC}, 0, length);
  Strip({10.3f, 0.95f}, {10.45f, 0.95f}, {0xD8402C}, 0, length);
  Strip({10.45f, 0.95f}, {10.45f, 0.5f}, {0x8A949E}, 0, length);
  Beat(2, 8, [&](float z) {
    Stand(z, 10.55f);
    props.Box(Vector3(0, -0.3f, 0), Vector3(0.16f, 1.2f, 0.16f), steel);
  });
  Beat(10, 20, [&](float z) {
    for (float s : {-1.f, 1.f}) {
      Stand(z, s * 9.9f);
      props.Box(Vector3(0), Vector3(0.16f, 2.6f, 0.16f), {0xF2602C});
    }
  });
  // Cable car over the valley: the rope runs on from piece to piece.
  const float pylon = length * 0.5f;
  auto rope = [&](float z) { return At(z, 25, 17 + 5 * std::pow(std::abs(z - pylon) / pylon - 1, 2.f)); };
  props.Stand(Vector3(0));
  for (float z = 0; z < length; z += 10) props.Beam(rope(z), rope(std::min(z + 10, length)), 0.14f, steel);
  for (float z : {length * 0.2f, length * 0.72f}) {
    props.Stand(rope(z));
    props.Beam(Vector3(0, -3, 0), Vector3(0), 0.16f, steel);
    props.Box(Vector3(0, -5.6f, 0), Vector3(2.2f, 2.6f, 3), {0xE0452C}, {0xF0EDE6});
    props.Box(Vector3(0, -4.6f, 0), Vector3(2.26f, 1, 2.6f), {0x1C2630});
  }
  props.Stand(rope(pylon));
  for (float x : {-2.6f, 2.6f}) props.Beam(Vector3(x, -34, 0), Vector3(x * 0.2f, 0, 0), 0.7f, steel);
  for (float h = -26; h < -4; h += 7) props.Beam(Vector3(h * 0.07f, h, 0), Vector3(-h * 0.05f, h + 7, 0), 0.3f, steel);
  props.Beam(Vector3(-4, 0, 0), Vector3(4, 0, 0), 0.8f, {0xE0452C});
  for (int i = 0; i < 5; ++i) {
    Stand(dice.Between(6, length - 6), -dice.Between(11.5f, 13));
    float size = dice.Between(1, 2.6f);
    props.Rock(Vector3(0, -0.3f, 0), Vector3(size * 1.3f, size, size), dice.Next(), {0x6F7C90, Surface::Strata});
  }
}

void PieceMaker::Bunker() {
  const Brush rib{0x5C625E}, door{0x7E8A8C};
  for (float z = -30; z < length + 40; z += 20)
    piece.lamps.push_back({At(z, 0, 6.2f), LinearLight(style.lampColour) * 4.6f, 16 + 1.4f * Wider(z)});
  Beat(10, 20, [&](float z) {
    Stand(z, 0, false);
    props.Box(Vector3(0, 7.05f, 0), Vector3(5, 0.2f, 0.7f), {style.lampColour, Surface::Glow});
  });
  Beat(20, 20, [&](float z) {
    const float more = Wider(z);
    Stand(z, 0, false);
    for (float s : {-1.f, 1.f}) {
      props.Box(Vector3(s * (10.8f + more), 0, 0), Vector3(0.8f, 5.8f, 1), rib);
      props.Beam(Vector3(s * (10.6f + more), 5.6f, 0), Vector3(s * (8.6f + more), 7.1f, 0), 0.9f, rib);
    }
    props.Box(Vector3(0, 6.9f, 0), Vector3(17.6f + 2 * more, 0.6f, 1), rib);
  });
  for (float d : {-7.6f, -6.6f, 7.2f}) {
    props.Stand(Vector3(0));
    for (float z = 0; z < length; z += 20)
      props.Pipe(At(z, d * HalfWidth(z) / halfRoad, 6.3f), At(z + 20, d * HalfWidth(z + 20) / halfRoad, 6.3f), 0.28f, 6,
          d > 0 ? Brush{0xC8402E} : Brush{0x9AA4A8});
  }
  Beat(30, 60, [&](float z) {
    float s = dice.Chance(0.5f) ? 1.f : -1.f;
    Stand(z, s * 11, false);
    props.Box(Vector3(0), Vector3(0.5f, 4.9f, 6), {0xE0B030, Surface::Hazard});
    props.Box(Vector3(-s * 0.1f, 0.2f, 0), Vector3(0.6f, 4.3f, 5), door);
    props.Box(Vector3(-s * 0.3f, 1.8f, 0), Vector3(0.5f, 0.4f, 3.4f), rib);
    props.Box(Vector3(-s * 0.2f, 5.1f, 0), Vector3(0.5f, 0.3f, 1.2f), {0xFF3020, Surface::Glow});
  });
  for (int i = 0; i < 12; ++i) {  // drums, in threes
    const float s = i / 3 % 2 ? 1.f : -1.f;
    Stand(length * (0.12f + 0.22f * float(i / 3)) + float(i % 3) * 0.9f, s * 9.9f, false);
    props.Column(Vector3(0, 0.14f, 0), 0.36f, 0.36f, 1.1f, 8, {i % 3 ? 0x4E6A5Au : 0xC8402Eu});
  }
  // Blast door, drawn back into the walls.
  float z = Landmark(0.5f);
  Stand(z, 0, false);
  for (float s : {-1.f, 1.f}) {
    props.Box(Vector3(s * 10.2f, 0, 0), Vector3(2.4f, 7, 1.8f), {0xE0B030, Surface::Hazard}, door);
    props.Box(Vector3(s * 9.2f, 4.4f, -1), Vector3(0.5f, 0.5f, 0.5f), {0xFF3020, Surface::Glow});
    Solid(Vector3(s * 10.5f, 0, 0), Vector3(1.8f, 7, 1.8f));  // out of reach for who slides along the rail
  }
  props.Box(Vector3(0, 6, 0), Vector3(20, 1.4f, 1.8f), {0xE0B030, Surface::Hazard}, door);
  for (float s : {-1.f, 1.f}) MakeRail(z - 6, s * 10.35f, s * -0.26f, 10.8f, 7, door);
  piece.lamps.push_back({At(z, 0, 5), LinearLight(0xFF3020) * 3.f, 15});
}

void PieceMaker::Cave() {
  const uint32_t crystal = 0x18B8B0;
  // Two beats of light: cold crystals every 40 m, a warm lantern on each frame between.
  for (float z = -50; z < length + 60; z += 40) {
    int side = int(z + 50) / 40 % 2 ? 1 : -1;
    piece.lamps.push_back({At(z, float(side) * (10.2f + Wider(z)), 2.6f), LinearLight(crystal) * 4.2f, 25 + Wider(z)});
    piece.lamps.push_back({At(z + 20, 0, 6.8f), LinearLight(style.lampColour) * 3.4f, 21 + 1.4f * Wider(z + 20)});
  }
  for (float z = 30; z < length; z += 40) {
    int side = int(z + 50) / 40 % 2 ? 1 : -1;
    Stand(z, float(side) * 11.3f);
    for (int spike = 0; spike < 7; ++spike) {
      float lean = dice.Between(0.3f, 0.9f);
      props.Column(Vector3(dice.Between(-1, 1), -0.3f, dice.Between(-2.6f, 2.6f)), lean, 0.02f, lean * dice.Between(3, 5.5f), 5,
          {Mix(crystal, 0x60D8E0, dice.Between(0, 0.5f)), Surface::Glow}, false);
    }
  }
  for (int i = 0; i < 30; ++i) {
    float size = dice.Between(0.5f, 2.2f);
    Stand(dice.Between(3, length - 3), (i % 2 ? 1.f : -1.f) * dice.Between(10.6f, 12.4f));
    props.Rock(Vector3(0, -0.3f, 0), Vector3(size * 1.4f, size, size * 1.3f), dice.Next(), {0x8C8494, Surface::Strata});
  }
  for (int i = 0; i < 36; ++i) {
    float d = dice.Between(-9, 9), high = dice.Between(1.5f, 4.5f);
    Stand(dice.Between(2, length - 2), d, false);
    props.Column(Vector3(0, 13.6f - std::abs(d) * 0.3f - high, 0), 0.03f, dice.Between(0.5f, 1.1f), high, 5, {0x7A6E88}, false);
  }
  Beat(10, 40, [&](float z) {  // timber frame
    Stand(z, 0, false);
    for (float s : {-1.f, 1.f})
      props.Beam(Vector3(s * (10.4f + Wider(z)), -0.3f, 0), Vector3(s * (9.6f + Wider(z)), 8, 0), 0.6f, {0x8A6A4A});
    props.Beam(Vector3(-10.6f - Wider(z), 8, 0), Vector3(10.6f + Wider(z), 8, 0), 0.7f, {0x8A6A4A});
    props.Box(Vector3(0, 6.9f, 0), Vector3(0.7f, 0.8f, 0.7f), {0xFFB860, Surface::Glow});
  });
}

void PieceMaker::Ice() {
  Beat(10, 20, [&](float z) {
    for (float s : {-1.f, 1.f}) {
      Stand(z, s * 10.4f);
      props.Box(Vector3(0), Vector3(0.12f, 3, 0.12f), {0x3A4654});
      props.Box(Vector3(-s * 0.5f, 2.2f, 0), Vector3(0.9f, 0.7f, 0.06f), {0xFF5A1C, Surface::Leaves});
    }
  });
  const Brush shade{0x4E9CC0, Surface::Strata}, light{0xB4DCEA, Surface::Strata};
  for (int i = 0; i < 9; ++i) {  // icebergs
    float size = dice.Between(7, 24);
    props.Stand(At(dice.Between(4, length - 4), -dice.Between(60, 230), -2), dice.Between(0, 6));
    props.Peak(Vector3(0), Vector3(size * 1.7f, size, size * 1.3f), dice.Next(), shade, light);
  }
  for (int i = 0; i < 16; ++i) {  // blocks fallen from the wall
    float side = i % 2 ? 1.f : -1.f, size = dice.Between(0.7f, 2.2f);
    Stand(dice.Between(4, length - 4), side * dice.Between(11.4f, 12.6f));
    props.Rock(Vector3(0, -0.3f, 0), Vector3(size * 1.3f, size, size), dice.Next(), light);
  }
  if (seed == uint32_t(area) * 16) return;  // starts and ends have gates of their own
  // Arch of ice over the road.
  Stand(Landmark(0.6f), 0, false);
  const Brush ice{0x5FB4D6, Surface::Strata};
  auto on = [&](int i, float out, float w) {
    float a = 3.14159f * float(i) / 10, bend = 1 + 0.07f * Noise(float(i) * 1.3f, w, seed);
    return Vector3(
        -std::cos(a) * (13 + out) * bend, std::sin(a) * (11 + out * 0.8f) * bend - 1.5f, w * (1 + 0.35f * std::abs(std::cos(a))));
  };
  for (int i = 0; i < 10; ++i) {
    const float thick = 3.6f;
    props.Quad(on(i, thick, -4), on(i + 1, thick, -4), on(i + 1, 0, -5), on(i, 0, -5), ice);
    props.Quad(on(i, 0, -5), on(i + 1, 0, -5), on(i + 1, 0, 5), on(i, 0, 5), ice);
    props.Quad(on(i, thick, 4), on(i + 1, thick, 4), on(i + 1, thick, -4), on(i, thick, -4), ice);
    props.Quad(on(i, 0, 5), on(i + 1, 0, 5), on(i + 1, thick, 4), on(i, thick, 4), ice);
  }
}

}  // namespace content
