// Props of the areas of Siberia, made like those in AreaProps.cpp.
#include "content/tracks/PieceMaker.h"

namespace content {

// A frozen waterfall: strands of ice from step to step of the rock.
void PieceMaker::AddFrozenFall(float z) {
  props.SetOrigin(Vector3(0));
  for (int i = 0; i < 13; ++i) {
    const float strandZ = z + 1.3f * float(i - 6) + dice.Between(-0.4f, 0.4f), thickness = dice.Between(1.2f, 2.1f);
    const Brush ice{Mix(0x7CC8EC, 0xE0F4FC, dice.Between(0, 1)), Surface::Leaves};
    const auto icePoint = [&](float d) {
      const float offset = -d - ExtraWidth(strandZ);
      return At(strandZ, offset, GroundHeight(style, strandZ, offset) + 0.5f);
    };
    float lastD = dice.Between(12, 13.5f);
    for (const float d : {15.2f, 16.4f, 21.f, 23.5f, 26.4f, dice.Between(30, 36)}) {
      props.Beam(icePoint(lastD), icePoint(d), thickness, ice);
      lastD = d;
    }
    props.Column(icePoint(15.8f) - Vector3(0, 5.5f, 0), 0.1f, thickness * 0.4f, 5.5f, 5, ice, /*capped=*/false);  // icicles
  }
}

// A log cabin below a steep roof, with smoke from its chimney.
void PieceMaker::AddChalet(float z, float d) {
  static constexpr uint32_t logs[] = {0x6E4A34, 0x84583A, 0x5C4438, 0x3F6478};
  const uint32_t wood = logs[dice.Pick(4)];
  const float depth = dice.Between(8, 12), height = dice.Between(5, 7), width = dice.Between(7, 9);
  const Vector3 size(width, height, depth);
  SetOrigin(z, d);
  props.Box(Vector3(0, -4, 0), size + Vector3(0, 4, 0), {wood, Surface::Facade, 0.7f, 0.95f}, {wood});
  AddGable(Vector3(0, size.y, 0), Vector3(size.x, 4.4f, size.z), {0xE4EDF4, Surface::Snow}, {Shade(wood, 0.8f)});
  props.Box(Vector3(size.x * 0.25f, size.y + 1, size.z * 0.2f), Vector3(0.9f, 4.4f, 0.9f), {0x7C5A50}, {0xE4EDF4});
  for (int puff = 0; puff < 3; ++puff)
    props.Puff(Vector3(size.x * 0.25f + float(puff), size.y + 6.4f + 1.8f * float(puff), size.z * 0.2f),
        Vector3(0.9f + 0.7f * float(puff)), dice.Next(), {0xD4DEE8, Surface::Leaves, .5f}, /*sides=*/6, /*rings=*/4);
}

// A village down the slope, round a church.
void PieceMaker::AddVillage(float from) {
  for (int i = 0; i < 5; ++i) AddChalet(from + 17 * float(i), i == 2 ? 38 : dice.Between(18, 24));
  const Brush white{0xE8E4DC}, gold{0xE8B040}, green{0x2F7F70};
  SetOrigin(from + 34, 21);
  props.Box(Vector3(0, -5, 0), Vector3(8, 12, 9), white, green);
  props.Column(Vector3(0, 7, 0), 2.4f, 2.2f, 6, 8, white);
  props.Column(Vector3(0, 13, 0), 2.2f, 3, 1.4f, 8, gold, /*capped=*/false);
  props.Column(Vector3(0, 14.4f, 0), 3, 1.9f, 1.8f, 8, gold, /*capped=*/false);
  props.Column(Vector3(0, 16.2f, 0), 1.9f, 0.1f, 3, 8, gold, /*capped=*/false);
  props.Beam(Vector3(0, 19, 0), Vector3(0, 21.4f, 0), 0.2f, gold);
  props.Beam(Vector3(-0.7f, 20.4f, 0), Vector3(0.7f, 20.4f, 0), 0.2f, gold);
}

void PieceMaker::AddRadarDome(float z, float d) {
  SetOrigin(z, d);
  const Brush shell{0xDCE6EE}, seam{0x9CB0C4};
  constexpr float radius = 8;  // m
  props.Box(Vector3(0, -5, 0), Vector3(15, 9, 15), {0x8C98A8, Surface::Concrete}, {0xE4EDF4, Surface::Snow});
  constexpr int rings = 5;
  for (int ring = 0; ring < rings; ++ring) {
    const float a = 0.9f + 2.2f * float(ring) / rings, b = 0.9f + 2.2f * float(ring + 1) / rings;
    props.Column(Vector3(0, 9 - radius * std::cos(a), 0), radius * std::sin(a), radius * std::sin(b) + 0.01f,
        radius * (std::cos(a) - std::cos(b)), 10, ring % 2 ? seam : shell, /*capped=*/false);
  }
  props.Box(Vector3(0, 17, 0), Vector3(0.6f, 0.6f, 0.6f), {0xFF3020, Surface::Glow});
}

// Returns the distance between two masts, which is shorter in a long bend.
float PieceMaker::CableSpan() const { return sweep ? length / std::round(length / 110) : length; }

// A cable car over the valley. The rope is lowest between two masts, also where this piece meets the next one.
void PieceMaker::AddCableCar() {
  const Brush steel{0x59636F}, red{0xE0452C};
  constexpr float offset = 25, height = 22, sag = 5;  // m
  const float span = CableSpan();
  const int masts = int(std::lround(length / span)), segments = int(span / 16);
  const auto top = [&](int i) { return At((float(i) + 0.5f) * span, offset, height); };
  const auto lowest = [&](int i) {
    return i == 0 || i == masts ? At(float(i) * span, offset, height - sag) : (top(i - 1) + top(i)) / 2.f - Vector3(0, sag, 0);
  };
  const auto ropePoint = [&](float position) {  // position: in spans
    const int i = std::min(int(position), masts - 1);
    const float fraction = position - float(i), progress = 1 - std::abs(fraction - 0.5f) * 2;
    const Vector3 from = lowest(fraction < 0.5f ? i : i + 1), to = top(i);
    return Vector3(Lerp(from.x, to.x, progress), Lerp(from.y, to.y, progress * progress), Lerp(from.z, to.z, progress));
  };
  for (int i = 0; i < masts; ++i) {
    props.SetOrigin(Vector3(0));
    for (int fraction = 0; fraction < segments; ++fraction)
      props.Beam(ropePoint(float(i) + float(fraction) / float(segments)),
          ropePoint(float(i) + float(fraction + 1) / float(segments)), 0.14f, steel);
    for (const float position : {0.2f, 0.72f}) {
      props.SetOrigin(ropePoint(float(i) + position), Heading((float(i) + position) * span));
      props.Beam(Vector3(0, -3, 0), Vector3(0), 0.16f, steel);
      props.Box(Vector3(0, -5.6f, 0), Vector3(2.2f, 2.6f, 3), red, {0xF0EDE6});
      props.Box(Vector3(0, -4.6f, 0), Vector3(2.26f, 1, 2.6f), {0x1C2630});
    }
    props.SetOrigin(top(i), Heading((float(i) + 0.5f) * span));
    for (float x : {-2.6f, 2.6f}) props.Beam(Vector3(x, -34, 0), Vector3(x * 0.2f, 0, 0), 0.7f, steel);
    for (float h = -26; h < -4; h += 7) props.Beam(Vector3(h * 0.07f, h, 0), Vector3(-h * 0.05f, h + 7, 0), 0.3f, steel);
    props.Beam(Vector3(-4, 0, 0), Vector3(4, 0, 0), 0.8f, red);
  }
}

void PieceMaker::AddMountainProps() {
  switch (PickKind(sweep ? 3 : 4)) {
    case 0: AddVillage(sweep ? CableSpan() * 1.5f + 18 : LandmarkZ(0.3f)); break;  // between two masts
    case 1: AddFrozenFall(LandmarkZ(0.4f)); break;
    case 2: AddRadarDome(length * 0.6f, -46); break;
    default:
      // Some straight pieces have a bridge that falls.
      if (shape != Shape::Straight && rampEnd == 0) AddRailway(LandmarkZ(0.7f), /*height=*/10.5f, /*ground=*/-34);
      else AddFrozenFall(LandmarkZ(0.6f));
  }
  const Brush steel{0x59636F};
  for (int i = 0; i < 44; ++i) {
    float d = 0;
    if (i % 3) d = dice.Between(15, 70);
    else if (i % 2) d = -dice.Between(17.5f, 21);
    else d = -dice.Between(32, 60);
    const float height = dice.Between(8, 17), z = dice.Between(2, length - 2);
    AddFir(z, d, height);
  }
  // Guard rail over the drop.
  AddStrip({10.4f, 0.5f}, {10.3f, 0.95f}, {0xB9C3CC}, 0, length);
  AddStrip({10.3f, 0.95f}, {10.45f, 0.95f}, {0xD8402C}, 0, length);
  AddStrip({10.45f, 0.95f}, {10.45f, 0.5f}, {0x8A949E}, 0, length);
  PlaceEvery(2, 8, [&](float z) {
    SetOrigin(z, 10.55f);
    props.Box(Vector3(0, -0.3f, 0), Vector3(0.16f, 1.2f, 0.16f), steel);
  });
  PlaceEvery(10, 20, [&](float z) {
    for (float s : {-1.f, 1.f}) {
      SetOrigin(z, s * 9.9f);
      props.Box(Vector3(0), Vector3(0.16f, 2.6f, 0.16f), {0xF2602C});
    }
  });
  AddCableCar();
  for (int i = 0; i < 5; ++i) {
    const float d = -dice.Between(11.5f, 13), z = dice.Between(6, length - 6);
    SetOrigin(z, d);
    float size = dice.Between(1, 2.6f);
    props.Rock(Vector3(0, -0.3f, 0), Vector3(size * 1.3f, size, size), dice.Next(), {0x6F7C90, Surface::Strata});
  }
}

// Control rooms behind glass, on both sides.
void PieceMaker::AddControlRoom(float from, float to) {
  for (float z = from; z < to; z += 10)
    for (const float s : {-1.f, 1.f}) {
      SetOrigin(z + 5, s * 11, /*onGround=*/false);
      props.Box(Vector3(0, 0.9f, 0), Vector3(0.24f, 4, 9.4f), {0x6C7478, Surface::Shop, 5, 0.85f});
      props.Box(Vector3(0, 4.9f, 0), Vector3(0.5f, 0.3f, 9.8f), {0xE0B030});
    }
}

// Missiles on brackets along the walls.
void PieceMaker::AddMissileRacks(float from, float to) {
  const Brush white{0xDCE0DC}, red{0xC8402E}, steel{0x4C5256};
  for (float z = from; z < to; z += 13)
    for (const float s : {-1.f, 1.f}) {
      SetOrigin(z, s * 10.2f, /*onGround=*/false);
      for (const float h : {4.85f + RoofRaise(z), 5.7f + RoofRaise(z)}) {  // above the camera
        props.Pipe(Vector3(0, h, -4), Vector3(0, h, 4), 0.4f, 8, white, /*capped=*/true);
        props.Pipe(Vector3(0, h, -4.9f), Vector3(0, h, -4), 0.27f, 8, red, /*capped=*/true);
        for (const float w : {-2.6f, 2.6f}) props.Box(Vector3(s * 0.4f, h - 0.6f, w), Vector3(1.3f, 0.18f, 0.4f), steel);
        for (const float up : {-0.6f, 0.6f}) props.Beam(Vector3(0, h + up, 3.4f), Vector3(0, h + up * 0.2f, 3.4f), 0.2f, red);
      }
    }
}

void PieceMaker::AddBunkerProps() {
  if (rampEnd == 0 && shape != Shape::Fork && shape != Shape::Narrow) {
    if (PickKind(3) == 0) AddControlRoom(length * 0.5f + 10, length - 30);
    if (PickKind(3) == 1) AddMissileRacks(length * 0.5f + 16, length - 16);
  }
  const Brush rib{0x5C625E}, door{0x7E8A8C};
  for (float z = -1.5f * lampSpacing; z < length + 2 * lampSpacing; z += lampSpacing)
    piece.lamps.push_back({At(z, 0, 6.2f), LinearLight(style.lampColor) * 4.6f, 16 + 1.4f * ExtraWidth(z)});
  PlaceEvery(lampSpacing / 2, lampSpacing, [&](float z) {
    SetOrigin(z, 0, /*onGround=*/false);
    props.Box(Vector3(0, 7.05f + RoofRaise(z), 0), Vector3(5, 0.2f, 0.7f), {style.lampColor, Surface::Glow});
  });
  PlaceEvery(20, 20, [&](float z) {
    const auto point = [&](float d, float h) { return At(z, d + std::copysign(ExtraWidth(z), d), h); };  // leans with road and roof
    const float roofRaise = RoofRaise(z);
    props.SetOrigin(Vector3(0));
    for (float s : {-1.f, 1.f}) {
      props.Beam(point(s * 11.15f, -0.5f), point(s * 11.15f, 5.8f + roofRaise), 0.9f, rib);  // leaves room for the camera
      props.Beam(point(s * 10.9f, 5.6f + roofRaise), point(s * 8.6f, 7.1f + roofRaise), 0.9f, rib);
    }
    props.Beam(point(-8.8f, 7.25f + roofRaise), point(8.8f, 7.25f + roofRaise), 0.8f, rib);
  });
  // The pipes are in the corners, since flying cars come near the roof.
  for (const Vector2& pipe : {Vector2(-9.4f, 6.3f), {-8.6f, 6.9f}, {8.8f, 6.7f}}) {
    const auto pipePoint = [&](float z) { return At(z, Widened(pipe.x, HalfWidth(z)), pipe.y + RoofRaise(z)); };
    props.SetOrigin(Vector3(0));
    for (float z = 0; z < length; z += 20)
      props.Pipe(pipePoint(z), pipePoint(z + 20), 0.28f, 6, pipe.x > 0 ? Brush{0xC8402E} : Brush{0x9AA4A8});
  }
  PlaceEvery(30, 60, [&](float z) {
    float s = dice.Chance(0.5f) ? 1.f : -1.f;
    SetOrigin(z, s * 11, /*onGround=*/false);
    props.Box(Vector3(0), Vector3(0.5f, 4.9f, 6), {0xE0B030, Surface::Hazard});
    props.Box(Vector3(-s * 0.1f, 0.2f, 0), Vector3(0.6f, 4.3f, 5), door);
    props.Box(Vector3(-s * 0.3f, 1.8f, 0), Vector3(0.5f, 0.4f, 3.4f), rib);
    props.Box(Vector3(-s * 0.2f, 5.1f, 0), Vector3(0.5f, 0.3f, 1.2f), {0xFF3020, Surface::Glow});
  });
  for (int i = 0; i < 12; ++i) {  // drums, in threes
    const float s = i / 3 % 2 ? 1.f : -1.f;
    SetOrigin(length * (0.12f + 0.22f * float(i / 3)) + float(i % 3) * 0.9f, s * 9.9f, /*onGround=*/false);
    props.Column(Vector3(0, 0.14f, 0), 0.36f, 0.36f, 1.1f, 8, {i % 3 ? 0x4E6A5Au : 0xC8402Eu});
  }
  // Blast door, drawn back into the walls.
  const float z = LandmarkZ(0.5f), extraWidth = ExtraWidth(z);
  SetOrigin(z, 0, /*onGround=*/false);
  for (float s : {-1.f, 1.f}) {
    props.Box(Vector3(s * (10.2f + extraWidth), 0, 0), Vector3(2.4f, 7, 1.8f), {0xE0B030, Surface::Hazard}, door);
    props.Box(Vector3(s * (9.2f + extraWidth), 4.4f, -1), Vector3(0.5f, 0.5f, 0.5f), {0xFF3020, Surface::Glow});
    AddSolidBox(Vector3(s * (10.5f + extraWidth), 0, 0), Vector3(1.8f, 7, 1.8f));  // out of reach of cars that slide along the rail
  }
  props.Box(Vector3(0, 6, 0), Vector3(20 + 2 * extraWidth, 1.4f + RoofRaise(z), 1.8f), {0xE0B030, Surface::Hazard}, door);
  for (float s : {-1.f, 1.f}) {  // rails lead cars past the door, in bends too
    SetOrigin(z, 0, /*onGround=*/false);
    MakeRail(
        props.ToMeshSpace(Vector3(s * (11.4f + extraWidth), 0, -7.4f)), Heading(z) - s * 0.33f, s, /*size=*/14, /*height=*/7, door);
  }
  piece.lamps.push_back({At(z, 0, 5), LinearLight(0xFF3020) * 3.f, /*range=*/15});
}

static constexpr uint32_t crystalColor = 0x18B8B0;

// Adds a light, alternately cold and warm. Lights are counted from the end where this piece meets another one, so that both agree.
PieceMaker::CaveLight PieceMaker::AddCaveLight(float z, float end) {
  const int index = int(std::lround((z - end) / lampSpacing + .5f));
  const CaveLight light{index % 2 != 0, index % 4 ? -1 : 1};
  if (light.isLantern)
    piece.lamps.push_back({At(z, 0, 6.8f), LinearLight(StyleOf(Area::Cave).lampColor) * 3.4f, 21 + 1.4f * ExtraWidth(z)});
  else
    piece.lamps.push_back(
        {At(z, float(light.side) * (10.2f + ExtraWidth(z)), 2.6f), LinearLight(crystalColor) * 4.2f, 25 + ExtraWidth(z)});
  return light;
}

void PieceMaker::AddCrystals(float z, int side) {
  SetOrigin(z, float(side) * 11.3f);
  constexpr int facets = 5;
  for (int spike = 0; spike < 7; ++spike) {
    const float radius = dice.Between(0.3f, 0.9f), height = radius * dice.Between(3, 5.5f);
    const float baseZ = dice.Between(-2.6f, 2.6f), baseX = dice.Between(-1, 1);
    const float leanZ = dice.Between(-0.3f, 0.3f), leanX = dice.Between(-0.3f, 0.3f);
    const Vector3 base(baseX, -0.3f, baseZ), tip = base + Vector3(leanX, 1, leanZ) * height;
    const auto corner = [&](int i) {
      const float angle = 2 * Pi * float(i) / facets;
      return base + Vector3(std::sin(angle), 0, std::cos(angle)) * radius;
    };
    for (int i = 0; i < facets; ++i)  // facets differ in brightness, or the crystals would look flat
      props.Triangle(
          corner(i), tip, corner(i + 1), {Mix(0x0A4864, 0x74E8D8, float((i * 3 + 3) % facets) / (facets - 1)), Surface::Glow});
  }
}

// A lantern on a timber frame.
void PieceMaker::AddLantern(float z) {
  const Brush timber{0x8A6A4A};
  SetOrigin(z, 0, /*onGround=*/false);
  for (float s : {-1.f, 1.f})
    props.Beam(Vector3(s * (10.4f + ExtraWidth(z)), -0.3f, 0), Vector3(s * (9.6f + ExtraWidth(z)), 8, 0), 0.6f, timber);
  props.Beam(Vector3(-10.6f - ExtraWidth(z), 8, 0), Vector3(10.6f + ExtraWidth(z), 8, 0), 0.7f, timber);
  props.Box(Vector3(0, 6.9f, 0), Vector3(0.7f, 0.8f, 0.7f), {0xFFB860, Surface::Glow});
}

void PieceMaker::AddCaveProps() {
  for (float z = -1.5f * lampSpacing; z < length + 2 * lampSpacing; z += lampSpacing) {
    const CaveLight light = AddCaveLight(z, z < length / 2 ? 0 : length);
    if (z < 0 || z > length) continue;
    if (light.isLantern) AddLantern(z);
    else AddCrystals(z, light.side);
  }
  for (int i = 0; i < 30; ++i) {
    float size = dice.Between(0.5f, 2.2f);
    const float d = (i % 2 ? 1.f : -1.f) * dice.Between(10.6f, 12.4f), z = dice.Between(3, length - 3);
    SetOrigin(z, d);
    props.Rock(Vector3(0, -0.3f, 0), Vector3(size * 1.4f, size, size * 1.3f), dice.Next(), {0x8C8494, Surface::Strata});
  }
  for (int i = 0; i < 36; ++i) {
    const float d = dice.Between(-9, 9), z = dice.Between(2, length - 2);
    AddStalactite(z, d);
  }
}

// A stalactite that grows out of the roof, however rough the roof is.
void PieceMaker::AddStalactite(float z, float d) {
  const Brush rock{0xA098AC, Surface::Strata};
  const int side = d < 0 ? -1 : 1;
  int i = int(style.right.size()) - 1;
  while (style.right[size_t(i) - 1].d < std::abs(d)) --i;
  const SectionPoint &inner = style.right[size_t(i)], &outer = style.right[size_t(i) - 1];
  const Vector3 roof =
      Lerp(Corner(style, side, i, z), Corner(style, side, i - 1, z), (std::abs(d) - inner.d) / (outer.d - inner.d));
  const float height = dice.Between(2.2f, 4.8f);
  props.SetOrigin(roof);
  props.Column(Vector3(0, 0.8f - height, 0), 0.03f, height * dice.Between(0.22f, 0.36f), height, 7, rock, /*capped=*/false);
}

void PieceMaker::AddIceProps() {
  PlaceEvery(10, 20, [&](float z) {
    for (float s : {-1.f, 1.f}) {
      SetOrigin(z, s * 10.4f);
      props.Box(Vector3(0), Vector3(0.12f, 3, 0.12f), {0x3A4654});
      props.Box(Vector3(-s * 0.5f, 2.2f, 0), Vector3(0.9f, 0.7f, 0.06f), {0xFF5A1C, Surface::Leaves, .8f});
    }
  });
  const Brush shade{0x4E9CC0, Surface::Strata}, light{0xB4DCEA, Surface::Strata};
  for (int i = 0; i < 9; ++i) {  // icebergs
    float size = dice.Between(7, 24);
    const float yaw = dice.Between(0, 6), d = -dice.Between(60, 230), z = dice.Between(4, length - 4);
    props.SetOrigin(At(z, d, -2), yaw);
    props.Peak(Vector3(0), Vector3(size * 1.7f, size, size * 1.3f), dice.Next(), shade, light);
  }
  for (int i = 0; i < 8; ++i) {  // blocks fallen from the wall
    float side = i % 2 ? 1.f : -1.f, size = dice.Between(0.7f, 2.2f);
    const float d = side * dice.Between(11.4f, 12.6f), z = dice.Between(4, length - 4);
    SetOrigin(z, d);
    props.Rock(Vector3(0, -0.3f, 0), Vector3(size * 1.3f, size, size), dice.Next(), light);
  }
  for (float z = dice.Between(6, 16); z < length - 12; z += dice.Between(14, 30))  // icicles on the ledge
    for (int i = 0; i < 7; ++i) {
      const float height = dice.Between(2.5f, 7);
      props.SetOrigin(Corner(style, 1, 3, z + 1.3f * float(i)));
      props.Column(Vector3(-0.5f, -height, 0), 0.05f, height * 0.14f, height + 0.3f, 5, light, /*capped=*/false);
    }
  if (IsStartOrEnd()) return;                                        // they have gates of their own
  AddNaturalArch(LandmarkZ(0.6f), 13, {0x3CA6D0, Surface::Strata});  // blue, since a white arch would be lost in the sky
}

}  // namespace content
