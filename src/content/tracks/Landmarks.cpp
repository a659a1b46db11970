// Bridges and other landmarks across a road. Each area has several kinds, or the player would pass below the same bridge every few
// seconds.
#include "content/tracks/PieceMaker.h"

namespace content {

static const Brush ceiling{0x524E50, Surface::Glow};  // undersides glow, since they would turn black in the rain

// A girder bridge with a train on it. ground: height at which its piers stand, m
void PieceMaker::AddRailway(float z, float height, float ground) {
  constexpr float halfLength = 130, wagonLength = 17;  // m
  const bool isCargo = dice.Chance(0.5f);
  const Brush girder{isCargo ? 0x8A4A36u : 0x3F6A62u}, pier{0xB4A898, Surface::Concrete}, dark{0x2E3238};
  piece.bridges.push_back({z, height + 7});
  SetOrigin(z, 0, /*onGround=*/false);
  for (float w : {-2.6f, 2.6f}) {
    props.Box(Vector3(0, height, w), Vector3(2 * halfLength, 1.9f, 0.35f), girder);
    for (float x = -44; x <= 44; x += 8) props.Box(Vector3(x, height, w), Vector3(0.35f, 1.9f, 0.8f), girder);
  }
  props.Box(Vector3(0, height + 0.5f, 0), Vector3(2 * halfLength, 0.5f, 5), dark);
  props.Box(Vector3(0, height + 0.4f, 0), Vector3(41, 0.1f, 4.8f), ceiling);
  for (float baseX = -110; baseX <= 110; baseX += 44) {
    const float x = baseX + std::copysign(ExtraWidth(z), baseX);
    props.Box(Vector3(x, ground, 0), Vector3(2, height - 1 - ground, 4.4f), pier);
    props.Box(Vector3(x, height - 1, 0), Vector3(3, 1, 7), pier);
  }
  static constexpr uint32_t loads[] = {0xB8472C, 0x2A7480, 0xD98A2B, 0xC9C4B6, 0x5A6E48};
  const float first = dice.Between(-100, -30), last = first + (wagonLength + 1) * float(5 + dice.Pick(3));
  for (float x = first; x < last; x += wagonLength + 1) {
    const float floor = height + 1.9f;
    props.Box(Vector3(x, floor - 0.7f, 0), Vector3(wagonLength, 0.7f, 2.6f), dark);
    if (isCargo) {
      const Brush load{loads[dice.Pick(5)], Surface::Ribbed};
      if (dice.Chance(0.3f))
        props.Pipe(Vector3(x - 8, floor + 1.3f, 0), Vector3(x + 8, floor + 1.3f, 0), 1.4f, 8, {0xD3CBB4}, /*capped=*/true);
      else props.Box(Vector3(x, floor, 0), Vector3(wagonLength - 1, 2.7f, 2.5f), load);
    } else {
      props.Box(Vector3(x, floor, 0), Vector3(wagonLength, 3.2f, 2.9f), {0xD8DCDC, Surface::Facade, 0.8f, 0.9f}, {0x9AA0A4});
      props.Box(Vector3(x, floor + 0.3f, 0), Vector3(wagonLength - 0.2f, 0.5f, 3), {0xD8452C});
    }
  }
}

// A footbridge that hangs from a single mast.
void PieceMaker::AddCableBridge(float z) {
  constexpr float height = 10.8f, top = 40;  // m
  const Brush white{0xECE8DE}, deck{0xB8AC94};
  const float s = dice.Chance(0.5f) ? 1.f : -1.f, mastX = s < 0 ? -33 : 38;
  piece.bridges.push_back({z, 20});
  SetOrigin(z, 0, /*onGround=*/false);
  props.Box(Vector3(2, height, 0), Vector3(92, 0.6f, 4.4f), deck);
  props.Box(Vector3(2, height - 0.1f, 0), Vector3(70, 0.1f, 4.2f), ceiling);
  for (float w : {-2.1f, 2.1f}) props.Box(Vector3(2, height + 1.6f, w), Vector3(92, 0.14f, 0.14f), white);
  for (float w : {-2.6f, 2.6f}) {
    props.Beam(Vector3(mastX, 7.5f, w), Vector3(mastX + s * 7, top, w * 0.2f), 1.3f, white);
    for (int i = 1; i < 9; ++i)
      props.Beam(Vector3(mastX - s * 7.4f * float(i), height + 0.5f, w * 0.8f),
          Vector3(mastX + s * (3 + 0.5f * float(i)), 22 + 2.2f * float(i), w * 0.4f), 0.16f, white);
  }
  for (float x : {-36.f, 42.f}) props.Box(Vector3(x, 7.5f, 0), Vector3(7, 3.4f, 5), {0xD6C4A6, Surface::Concrete});
}

// Two arches that carry the road, one on each side of it.
void PieceMaker::AddTiedArch(float from, uint32_t paint) {
  constexpr float span = 84, rise = 15, offset = 11;  // m
  constexpr int segments = 14;
  const Brush steel{paint}, hanger{0xE8E4DC};
  const auto sidePoint = [&](int i, float s, float h) {
    const float z = from + span * float(i) / segments;
    return At(z, s * (offset + ExtraWidth(z)), h);
  };
  const auto archPoint = [&](int i, float s) {
    const float t = float(i) / segments;
    return sidePoint(i, s, rise * 4 * t * (1 - t) - 1.2f);
  };
  piece.bridges.push_back({from + span / 2, rise + 2});
  props.SetOrigin(Vector3(0));
  for (float s : {-1.f, 1.f})
    for (int i = 0; i < segments; ++i) {
      props.Beam(archPoint(i, s), archPoint(i + 1, s), 1.2f, steel);
      if (i > 0) props.Beam(sidePoint(i, s, -0.6f), archPoint(i, s), 0.2f, hanger);
    }
  for (int i = 4; i <= segments - 4; ++i) {
    props.Beam(archPoint(i, -1), archPoint(i, 1), 0.6f, steel);
    if (i < segments - 4) props.Beam(archPoint(i, i % 2 ? 1.f : -1.f), archPoint(i + 1, i % 2 ? -1.f : 1.f), 0.35f, steel);
  }
}

// An arch of stone or ice over the road.
void PieceMaker::AddNaturalArch(float z, float halfWidth, const Brush& rock) {
  const Brush below{Mix(rock.color, 0xFFFFFF, 0.5f), rock.surface};  // lit by the ground
  SetOrigin(z, 0, /*onGround=*/false);
  halfWidth += ExtraWidth(z);
  const auto archPoint = [&](int i, float outward, float w) {
    const float a = 3.14159f * float(i) / 10, bend = 1 + 0.07f * Noise(float(i) * 1.3f, w, seed);
    return Vector3(-std::cos(a) * (halfWidth + outward) * bend, std::sin(a) * (11 + outward * 0.8f) * bend - 1.5f,
        w * (1 + 0.35f * std::abs(std::cos(a))));
  };
  for (int i = 0; i < 10; ++i) {
    const float thickness = 3.6f;
    props.Quad(archPoint(i, thickness, -4), archPoint(i + 1, thickness, -4), archPoint(i + 1, 0, -5), archPoint(i, 0, -5), rock);
    props.Quad(archPoint(i, 0, -5), archPoint(i + 1, 0, -5), archPoint(i + 1, 0, 5), archPoint(i, 0, 5), below);
    props.Quad(archPoint(i, thickness, 4), archPoint(i + 1, thickness, 4), archPoint(i + 1, thickness, -4),
        archPoint(i, thickness, -4), rock);
    props.Quad(archPoint(i, 0, 5), archPoint(i + 1, 0, 5), archPoint(i + 1, thickness, 4), archPoint(i, thickness, 4), rock);
  }
}

// A closed conveyor, from its loading point on the left up to the store on the right.
void PieceMaker::AddConveyorGallery(float z, const Vector2& from, const Vector2& to, uint32_t paint) {
  const Brush coat{paint, Surface::Ribbed}, steel{0x56605C}, lit{0xFFD08A, Surface::Glow};
  const auto point = [&](float fraction, float height, float w) {
    const Vector2 position = Lerp(from, to, fraction);
    return Vector3(position.x, position.y + height, w);
  };
  piece.bridges.push_back({z, Lerp(from, to, 0.6f).y + 4});
  SetOrigin(z, 0, /*onGround=*/false);
  props.Beam(point(0, 0, 0), point(1, 0, 0), 3.4f, coat);
  for (int i = 1; i < 12; ++i)
    props.Beam(point((float(i) - 0.25f) / 12, 0.5f, -1.74f), point((float(i) + 0.25f) / 12, 0.5f, -1.74f), 0.5f, lit);
  for (float fraction : {0.12f, 0.88f}) {
    const Vector3 top = point(fraction, -1.5f, 0);
    for (float x : {-2.f, 2.f}) props.Beam(Vector3(top.x + x, -0.5f, 0), top, 0.5f, steel);
  }
}

// Lanterns over the street, from house to house.
void PieceMaker::AddLanterns(float from) {
  static constexpr uint32_t lights[][2] = {{0xFF5A2C, 0xFFB43C}, {0xFF4FA0, 0x35C8FF}, {0xFFD890, 0xFFD890}};
  const uint32_t* light = lights[dice.Pick(3)];
  for (int row = 0; row < 6; ++row) {
    const float halfWidth = 15.4f + ExtraWidth(from + 9 * float(row));  // m
    SetOrigin(from + 9 * float(row), 0, /*onGround=*/false);
    const auto ropePoint = [&](int i) {
      return Vector3(halfWidth * (float(i) / 4 - 1), 10.6f + 2.2f * std::pow(float(i) / 4 - 1, 2.f), 0);
    };
    for (int i = 0; i < 8; ++i) {
      props.Beam(ropePoint(i), ropePoint(i + 1), 0.06f, {0x2C3038});
      if (i == 0) continue;
      const Brush lantern{light[(row + i) % 2], Surface::Glow};
      props.Column(ropePoint(i) - Vector3(0, 1, 0), 0.15f, 0.46f, 0.45f, 6, lantern, /*capped=*/false);
      props.Column(ropePoint(i) - Vector3(0, 0.55f, 0), 0.46f, 0.15f, 0.45f, 6, lantern, /*capped=*/false);
    }
  }
}

// A closed footbridge between two houses.
void PieceMaker::AddSkywalk(float z) {
  const float width = 34 + 2 * ExtraWidth(z);  // m
  SetOrigin(z, 0, /*onGround=*/false);
  props.Box(Vector3(0, 14, 0), Vector3(width, 5, 6), {0x3C5878, Surface::Facade, 0.3f, 0.8f}, {0x39424C});
  props.Box(Vector3(0, 13.8f, 0), Vector3(width, 0.2f, 6.2f), {0xC4C6CE, Surface::Concrete});  // visible from below
  for (float x : {-6.f, 0.f, 6.f}) props.Box(Vector3(x, 13.7f, 0), Vector3(3.2f, 0.1f, 0.5f), {0xFFE6BE, Surface::Glow});
}

// The gate of a city quarter: red pillars, and roofs with upturned ends.
void PieceMaker::AddStreetGate(float z) {
  const Brush red{0xB8321E}, roof{0x1F7A6C}, gold{0xE8B040};
  const float extraWidth = ExtraWidth(z);
  SetOrigin(z, 0, /*onGround=*/false);
  for (const float x : {-14.2f - extraWidth, 14.2f + extraWidth}) {
    props.Column(Vector3(x, 0, 0), 0.7f, 0.7f, 13, 8, red);
    props.Box(Vector3(x, 0, 0), Vector3(2, 1.2f, 2), {0xB4A898, Surface::Concrete});
  }
  props.Box(Vector3(0, 10.4f, 0), Vector3(30 + 2 * extraWidth, 1, 1), red);
  props.Box(Vector3(0, 12.4f, 0), Vector3(32 + 2 * extraWidth, 0.7f, 1.2f), gold);
  for (const float x : {-9.f, -3.f, 3.f, 9.f}) props.Box(Vector3(x, 11.4f, 0), Vector3(0.8f, 1, 0.6f), red);
  for (const auto& [halfWidth, base] : {std::pair(17 + extraWidth, 13.1f), {8.f, 15.6f}}) {
    if (halfWidth < 10) props.Box(Vector3(0, 14, 0), Vector3(2 * halfWidth - 3, 1.8f, 1), red);
    constexpr int segments = 8;
    for (int i = 0; i < segments; ++i) {
      const auto roofPoint = [&, halfWidth = halfWidth, base = base](int segment, float height, float w) {
        const float x = 2 * float(segment) / segments - 1;
        return Vector3(x * halfWidth, base + height + 1.9f * std::pow(std::abs(x), 3.f), w);
      };
      for (const float w : {-1.f, 1.f}) {
        const int a = w < 0 ? i : i + 1, b = w < 0 ? i + 1 : i;
        props.Quad(roofPoint(a, 0, w * 2.4f), roofPoint(a, 1.3f, 0), roofPoint(b, 1.3f, 0), roofPoint(b, 0, w * 2.4f), roof);
        props.Quad(roofPoint(a, -0.4f, w * 2.4f), roofPoint(a, 0, w * 2.4f), roofPoint(b, 0, w * 2.4f),
            roofPoint(b, -0.4f, w * 2.4f), gold);
      }
      props.Quad(roofPoint(i, -0.4f, 2.4f), roofPoint(i, -0.4f, -2.4f), roofPoint(i + 1, -0.4f, -2.4f),
          roofPoint(i + 1, -0.4f, 2.4f), red);
    }
  }
  for (const float x : {-10.f, 10.f}) props.Column(Vector3(x, 8.7f, 0), 0.8f, 0.8f, 1.5f, 8, {0xFF5A2C, Surface::Glow});
}

// Silos beside the road, and a gallery from them to the quay.
void PieceMaker::AddGrainTerminal(float z) {
  const Brush white{0xE4DED0, Surface::Concrete}, dark{0x5C646C};
  for (int row = 0; row < 2; ++row)
    for (int i = 0; i < 4; ++i) {
      SetOrigin(z - 18 + 11.4f * float(i), -24 - 11.4f * float(row));
      props.Column(Vector3(0), 5.5f, 5.5f, 25, 12, white);
    }
  SetOrigin(z, -29.5f);
  props.Box(Vector3(0, 25, 0), Vector3(9, 5, 46), {0xA8B0B0, Surface::Ribbed}, dark);
  props.Box(Vector3(0, 30, 6), Vector3(9, 9, 10), {0xC8502F, Surface::Ribbed}, dark);
  AddConveyorGallery(z, {-26 - ExtraWidth(z), 27}, {27 + ExtraWidth(z), 19}, 0xC8502F);
  SetOrigin(z, 26);
  props.Beam(Vector3(0, -2, 0), Vector3(0, 20, 0), 1.2f, dark);
  props.Beam(Vector3(0, 19, 0), Vector3(12, 12, 0), 1.4f, dark);
}

}  // namespace content
