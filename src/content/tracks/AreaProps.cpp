// The places of Los Angeles: posts near the road, one landmark in the middle, the skyline behind.
#include "content/pictures/Lettering.h"
#include "content/tracks/PieceMaker.h"
#include "content/tracks/Signs.h"

namespace content {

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
    auto on = [&](float z, float d) { return At(z, -Widened(d, HalfWidth(z)), (d - 15) * 8.5f / 12 + 0.12f); };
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
      const Vector3 from = at(stroke[i]);
      const Vector3 to = at(stroke[i + 1]);
      const Vector3 along = Normalized(to - from) * (tube / 2);
      const Vector3 aside(-along.y, along.x, 0);
      props.Quad(from - along + aside, to + along + aside, to + along - aside, from - along - aside, {colour, Surface::Glow});
    }
}

void PieceMaker::Downtown() {
  static const uint32_t glass[] = {0x3C5878, 0x50607E, 0x2F4A66, 0x6A5E70, 0x7C6A66},
                        neon[] = {0xFF4FA0, 0xFFB02E, 0x35D8FF, 0xFF5A3C};
  for (int side : {-1, 1})
    for (float z = 0; z < length - 10;) {
      float deep = dice.Between(20, 34) * (shape == Shape::S ? .7f : 1);  // narrow ones follow a tight bend
      float high = dice.Between(0, 88);
      const bool isLow = high < 30;  // lets the sky in
      if (isLow) high = 7.5f + high / 5;
      if (z + deep > length) deep = length - z;
      float wide = dice.Between(20, 30);
      Tower(z + deep / 2, float(side) * (housesAt + wide / 2), {wide, high, deep - 1.5f}, glass[dice.Pick(5)], 0.45f);
      if (!isLow && dice.Chance(0.7f)) {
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
  for (int side : {-1, 1})  // a second row, to be seen over low houses and along side streets
    for (float z = 20; z < length; z += 40)
      Tower(z, float(side) * dice.Between(64, 76), {30, dice.Between(14, 38), 37}, glass[dice.Pick(5)], 0.45f);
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
  props.Box(Vector3(0, 13.8f, 0), Vector3(34, 0.2f, 6.2f), {0xC4C6CE, Surface::Concrete});  // seen from below by everybody
  for (float x : {-6.f, 0.f, 6.f}) props.Box(Vector3(x, 13.7f, 0), Vector3(3.2f, 0.1f, 0.5f), {0xFFE6BE, Surface::Glow});
  Gantry(Landmark(0.25f), 0x39424C, 2);
}

void PieceMaker::Freeway() {
  Reflectors(9.72f, 0.95f);
  if (dice.Chance(0.4f) && Landmark(0.85f) == length * 0.85f) Overpass(length * 0.85f, 8.2f, -3);
  Gantry(Landmark(0.7f), 0x8A8F94, 3);  // not before the arch of a start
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
  props.Beam(Vector3(0), Vector3(0, 7, 0), 0.6f, {0x5A5550});
  static const uint32_t posters[] = {0xD8572A, 0x1C7C8C, 0x7A2E6E, 0x2C5AA8};
  props.Box(Vector3(0, 7, 0), Vector3(12, 5, 0.5f), {posters[seed % 4], Surface::Sign, SignOn(Board::Advert, seed)}, {0x5A5550});
}

// Beside the road, on frames.
void PieceMaker::PipeRow(const Brush& rust, const Brush& pale, const Brush& steel) {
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
}

// Over the road.
void PieceMaker::PipeBridge(float z, const Brush& rust, const Brush& pale, const Brush& steel) {
  constexpr float high = 12;  // m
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
}

void PieceMaker::Tank(float z, float d, uint32_t colour) {
  Stand(z, d);
  float radius = dice.Between(7, 10), high = dice.Between(9, 17);
  props.Column(Vector3(0), radius, radius, high, 14, {colour, Surface::Ribbed}, true);
  props.Column(Vector3(0, high, 0), radius, 0.2f, 1.8f, 14, {0xD3CBB4}, false);
}

// With red rings, and its steam.
void PieceMaker::Chimney(float z, float d) {
  Stand(z, d);
  float high = dice.Between(34, 58);
  props.Column(Vector3(0), 2.4f, 1.5f, high, 10, {0xBDB59C});
  for (int ring = 1; ring < 4; ++ring)
    props.Column(Vector3(0, high - 2.6f * float(ring) * 2, 0), 1.95f, 1.9f, 2.4f, 10, {0xC4472D}, false);
  for (int puff = 0; puff < 4; ++puff)
    props.Puff(Vector3(float(puff) * 4.5f, high + 3 + float(puff) * 3.8f, float(puff)), Vector3(5.5f + 2.8f * float(puff)),
        dice.Next(), {0xEAE0CC, Surface::Leaves});
}

// Halls further away, or one would look over bare land.
void PieceMaker::FactoryHalls(int side) {
  for (float at = dice.Between(0, 30); at < length - 40; at += dice.Between(50, 80)) {
    const float high = dice.Between(9, 16), deep = dice.Between(30, 44);
    constexpr float wide = 26;
    const uint32_t coat = dice.Chance(0.4f) ? 0xA8603Cu : 0x9A9A8Cu;
    Stand(at + deep / 2, float(side) * dice.Between(62, 76));
    props.Box(Vector3(0), Vector3(wide, high, deep), {coat, Surface::Ribbed}, {Shade(coat, 0.7f)});
    for (float w = 5 - deep / 2; w < deep / 2 - 3; w += 9)
      props.Box(Vector3(0, high, w), Vector3(wide, 2.6f, 3), {Shade(coat, 0.8f)});
    props.Box(Vector3(float(-side) * wide / 2, high - 3.4f, 0), Vector3(0.3f, 1.3f, deep - 6), {0xFFC27A, Surface::Glow});
  }
}

void PieceMaker::Industry() {
  const Brush rust{0xC4622D}, pale{0xBDB59C}, steel{0x56605C};
  Reflectors(11.9f, 0.9f);
  PipeRow(rust, pale, steel);
  PipeBridge(Landmark(0.55f), rust, pale, steel);
  for (float at = 20; at < length - 30; at += 84) {
    Refinery(at, 18);
    Refinery(at + 40, -24);
  }
  CoolingTower(length * 0.35f, dice.Chance(0.5f) ? 120.f : -130.f);
  for (int i = 0; i < 3; ++i) Tank(46 + float(i) * 62, 34, i % 2 ? 0xC4622D : 0xD3CBB4);
  for (int i = 0; i < 2; ++i) Chimney(40 + float(i) * length / 2, -48 - dice.Between(0, 20));
  for (int side : {-1, 1}) FactoryHalls(side);
}

static constexpr uint32_t quarryStone = 0xA8865C;

void PieceMaker::Quarry() {
  for (int i = 0; i < 14; ++i) {
    float s = dice.Chance(0.5f) ? 1.f : -1.f, size = dice.Between(0.8f, 3.4f);
    Stand(dice.Between(4, length - 4), s * dice.Between(13.5f, 17));
    props.Rock(Vector3(0, -0.2f, 0), Vector3(size * 1.3f, size, size), dice.Next(), {quarryStone, Surface::Strata});
  }
  Beat(10, 20, [&](float z) {
    for (float s : {-1.f, 1.f}) {
      Stand(z, s * 11);
      props.Box(Vector3(0), Vector3(0.24f, 1.8f, 0.24f), {0xF4EFE2}, {0xD8402C});
      props.Box(Vector3(0, 1.3f, 0), Vector3(0.28f, 0.3f, 0.28f), {0xFF5A3C, Surface::Glow});
    }
  });
  // not over the way to a ramp, nor where a race starts: a gunship may pose there
  if (shape != Shape::Jump && !IsStartOrEnd()) Conveyor(Landmark(0.75f));
  DumpTruck(length * 0.28f, -24);
}

// Over the road, with stones on it, and with two heaps.
void PieceMaker::Conveyor(float z) {
  const Brush steel{0x4D5560}, yellow{0xF0B429}, belt{0x2A2C30}, stones{quarryStone, Surface::Ground};
  constexpr float low = -30, high = 48, bay = 6, side = 1.3f, rail = .9f;  // m
  const auto at = [](float x, float up, float w) { return Vector3(x, 14.9f + x * 0.18f + up, w); };
  Stand(z, 0, false);
  for (float w : {-side, side}) {
    for (float up : {-rail, rail}) props.Beam(at(low, up, w), at(high, up, w), 0.35f, yellow);
    for (float x = low; x < high; x += bay) {
      props.Beam(at(x, -rail, w), at(x + bay / 2, rail, w), 0.25f, yellow);
      props.Beam(at(x + bay / 2, rail, w), at(x + bay, -rail, w), 0.25f, yellow);
    }
  }
  props.Quad(at(high, -0.4f, -side), at(high, -0.4f, side), at(low, -0.4f, side), at(low, -0.4f, -side), belt);
  props.Beam(at(low, 0, 0), at(high, 0, 0), 0.8f, stones);
  for (float x : {-20.f, -12.5f, 12.5f})
    for (float w : {-1.6f, 1.6f}) props.Beam(Vector3(x + w, -0.5f, w * 1.6f), at(x, -rail, w * 0.8f), 0.5f, steel);
  for (float along : {0.f, 14.f}) {
    Stand(z + along, low);
    props.Column(Vector3(0, -0.3f, 0), 8, 0.3f, 5.6f, 12, {0xE0AE68, Surface::Ground}, false);
  }
}

// Loaded, its nose along the road.
void PieceMaker::DumpTruck(float z, float d) {
  const Brush steel{0x4D5560}, yellow{0xF0B429}, tyre{0x2A2C30}, glass{0x22303C}, stone{quarryStone, Surface::Ground};
  Stand(z, d);
  props.Box({0, 1.2f, .2f}, {2.8f, 1.2f, 9}, steel);
  for (float x : {-2.1f, 2.1f})
    for (float w : {-2.6f, 3.1f}) {
      props.Pipe({x - .6f, 1.45f, w}, {x + .6f, 1.45f, w}, 1.45f, 14, tyre, true);
      props.Pipe({x - .65f, 1.45f, w}, {x + .65f, 1.45f, w}, .7f, 10, yellow, true);
    }
  props.Box({0, 2.4f, 3.7f}, {4.8f, 1, 2.2f}, yellow);
  props.Box({-1, 3.4f, 3.4f}, {2.2f, 1.7f, 1.6f}, yellow);
  props.Box({-1, 3.8f, 3.4f}, {2.3f, .9f, 1.7f}, glass);
  // What it is tipped from: higher at its front, and open at the back.
  const auto at = [](float x, float y, float w) { return Vector3(x * 2.8f, y, w); };
  constexpr float back = -5.4f, front = 2.2f, foot = 2.6f, tail = 3.6f, rim = 4.9f, top = 5.3f;  // m
  props.Quad(at(1, tail, back), at(1, rim, back), at(1, top, front), at(1, foot, front), yellow);
  props.Quad(at(-1, foot, front), at(-1, top, front), at(-1, rim, back), at(-1, tail, back), yellow);
  props.Quad(at(1, foot, front), at(1, top, front), at(-1, top, front), at(-1, foot, front), yellow);
  props.Quad(at(-1, tail, back), at(-1, rim, back), at(1, rim, back), at(1, tail, back), stone);
  props.Quad(at(1, tail, back), at(1, foot, front), at(-1, foot, front), at(-1, tail, back), steel);
  props.Quad(at(-1, rim, back), at(-1, top, front), at(1, top, front), at(1, rim, back), stone);
  props.Rock({0, 4.8f, -1.6f}, {4.6f, 1.5f, 6}, 5, {quarryStone, Surface::Strata});
  props.Box({0, 5.3f, 3.2f}, {5.6f, .25f, 2.4f}, yellow);  // shields the cab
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
  if (shape != Shape::Tunnel && lip == 0) Overpass(length * 0.82f, 9.5f, -26);
  const size_t houses = piece.scenery->triangles.size();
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
  Repeat(*piece.outside, *piece.scenery, houses);  // who falls lands on them, and is never seen from within one
}

void PieceMaker::Tunnel() {
  for (float z = -1.5f * lampBeat; z < length + 2 * lampBeat; z += lampBeat)
    for (float d : {-5.f, 5.f})
      piece.lamps.push_back(
          {At(z, d * HalfWidth(z) / halfRoad, style.lampHeight - 0.7f), LinearLight(style.lampColour) * 4.6f, 15});
  Beat(lampBeat / 2, lampBeat, [&](float z) {
    Stand(z, 0, false);
    for (float d : {-5.f, 5.f})
      props.Box(
          Vector3(d * HalfWidth(z) / halfRoad, style.lampHeight - 0.2f, 0), Vector3(0.6f, 0.2f, 3.6f), {0xFFC98A, Surface::Glow});
  });
  Beat(20, 20, [&](float z) {  // ribs
    props.Stand(Vector3(0));
    for (int side : {-1, 1})
      for (int i = 1; i + 1 < int(style.right.size()); ++i)
        props.Beam(Corner(style, side, i, z), Corner(style, side, i + 1, z), 0.6f, {0xE4DCCC, Surface::Concrete});
  });
  for (float d : {-9.1f, 9.1f})
    for (float h : {5.6f, 5.95f}) {
      props.Stand(Vector3(0));
      for (float z = 0; z < length; z += 10)
        props.Pipe(At(z, Widened(d, HalfWidth(z)), h), At(z + 10, Widened(d, HalfWidth(z + 10)), h), 0.12f, 5, {0x4C525C});
    }
  Beat(30, 60, [&](float z) {  // a way out, before the foot of the wall
    float s = dice.Chance(0.5f) ? 1.f : -1.f;
    Stand(z, s * 10, false);
    props.Box(Vector3(s * 0.1f, 0.3f, 0), Vector3(0.6f, 3.2f, 3), {0xE8ECE4});
    props.Box(Vector3(s * 0.05f, 0.3f, 0), Vector3(0.6f, 2.7f, 2.2f), {0x2FB070});
    props.Box(Vector3(0, 3.7f, 0), Vector3(0.6f, 0.6f, 1.8f), {0x1FB060, Surface::Glow});
  });
  float z = length * 0.5f;
  Stand(z, 0, false);
  for (float d : {-3.f, 3.f}) {  // fans
    props.Pipe(Vector3(d, 6.3f, -1.8f), Vector3(d, 6.3f, 1.8f), 0.75f, 12, {0x9AA0A4}, true);
    props.Pipe(Vector3(d, 6.3f, -1.85f), Vector3(d, 6.3f, 1.85f), 0.58f, 12, {0x2C3036}, true);
    props.Pipe(Vector3(d, 6.3f, -1.9f), Vector3(d, 6.3f, 1.9f), 0.2f, 8, {0x9AA0A4}, true);
  }
}

}  // namespace content
