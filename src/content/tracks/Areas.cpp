#include <algorithm>
#include "content/tracks/AreaStyle.h"

namespace content {

// Each line of a cross-section is a corner: its distance from the road's middle, its height above the road, the surface that ends
// there, and the roughness of natural ground; see SectionPoint. The first surface begins at the road's edge.

static SectionPoint Wall(float d, float h, const Brush& brush) { return {.d = d, .h = h, .brush = brush, .isWall = true}; }

// ---- Los Angeles

static AreaStyle RiverStyle() {
  const Brush kerb{0xD9CDB8, Surface::Kerb}, bed{0xC2B196, Surface::Concrete}, water{0x3F7F86, Surface::Water}, edge{0xE0CDAE};
  const Brush bank{0xC2B8A6, Surface::Bank}, path{0x9C8E72, Surface::Ground}, land{0x8C7F5E, Surface::Ground};
  AreaStyle style;
  style.road = {0x8F877B, Surface::Road};
  style.right = {
      {8.9f, .06f, kerb},
      {12, 0, bed},
      {13.2f, -.14f, edge},  // the river
      {16.6f, -.14f, water},
      {17.8f, 0, edge},
      Wall(20, 0, bed),
      {32, 8.5f, bank},
      {32.3f, 9.5f, edge},  // a parapet on top of the bank
      {33, 9.5f, edge},
      {33.1f, 8.6f, edge},
      {48, 8.8f, path},
      {120, 10, land, 1},
      {300, 14, land, 4},
  };
  style.left = {
      {8.9f, .06f, kerb},
      Wall(15, 0, bed),
      {27, 8.5f, bank},
      {27.3f, 9.5f, edge},  // a parapet
      {28, 9.5f, edge},
      {28.1f, 8.6f, edge},
      {46, 8.8f, path},
      {120, 10, land, 1},
      {300, 14, land, 4},
  };
  style.landscape = {.height = 8, .plain = land, .horizon = Horizon::Towers, .skyline = {0x7D7A86}, .skylineHeight = 260};
  return style;
}

static AreaStyle DocksStyle() {
  const Brush kerb{0xC9C9C4, Surface::Kerb}, barrier{0xB4B0A6, Surface::Concrete};
  const Brush quay{0x8B8880, Surface::Concrete}, sea{0x1C5664, Surface::Water};
  AreaStyle style;
  style.road = {0x62656B, Surface::Road};
  style.right = {
      {8.9f, .06f, kerb},
      Wall(12.5f, 0, quay),
      {12.55f, .8f, barrier},
      {12.8f, .8f, barrier},
      {13, 0, barrier},
      {25, 0, quay},
      {25.2f, .35f, Brush::HazardEdge(0xE2B22C)},  // the edge of the quay
      {26, .35f, {0xE2B22C}},
      {26.1f, -2.5f, quay},
      {420, -2.5f, sea},
  };
  style.left = {
      {8.9f, .06f, kerb},
      Wall(12.5f, 0, quay),
      {12.55f, .8f, barrier},
      {12.8f, .8f, barrier},
      {13, 0, barrier},
      {70, 0, quay},
      {320, 0, {0x85867F, Surface::Ground}},
  };
  style.landscape = {.height = -2.6f,
      .plain = sea,
      .shore = Brush{0x7C8468, Surface::Ground},
      .horizon = Horizon::Hills,
      .skyline = {0x5A6C7A},
      .skylineHeight = 110};
  return style;
}

static AreaStyle DowntownStyle() {
  const Brush pavement{0x8E8C94, Surface::Concrete}, land{0x6B6A72, Surface::Ground};
  AreaStyle style;
  style.road = {0x55565F, Surface::Road};
  style.right = {
      {8.9f, .07f, {0xB8B5B8, Surface::Kerb}},
      Wall(13.5f, .07f, pavement),
      {60, .07f, pavement},
      {260, .07f, land},
  };
  style.left = style.right;
  style.wallHeight = 16;  // houses stand right behind it
  style.landscape = {.height = -1, .plain = land, .horizon = Horizon::Towers, .skyline = {0x5A6078}, .skylineHeight = 330};
  return style;
}

static AreaStyle FreewayStyle() {
  const Brush kerb{0xB9AE9B, Surface::Kerb}, barrier{0x8F897D};
  const Brush sand{0xB8916A, Surface::Ground}, scrub{0x7E8656, Surface::Ground}, hill{0x9C6C50, Surface::Strata};
  AreaStyle style;
  style.road = {0x74716F, Surface::Road};
  style.right = {
      Wall(9.4f, 0, kerb),
      {9.45f, .3f, barrier},
      {9.6f, .95f, barrier},
      {9.85f, .95f, barrier},
      {10.2f, 0, barrier},
      {17, -.4f, sand},
      {30, 1.5f, scrub, .7f},
      {42, 10, hill, 2.5f},
      {60, 13, scrub, 3},
      {78, 27, hill, 4},
      {150, 36, scrub, 7},
      {300, 50, scrub, 9},
  };
  style.left = {
      Wall(9.4f, 0, kerb),
      {9.45f, .3f, barrier},
      {9.6f, .95f, barrier},
      {9.85f, .95f, barrier},
      {10.2f, 0, barrier},
      {25.2f, 0, {0x7A7775, Surface::Road}},  // the other carriageway
      {26.5f, 0, sand},
      {40, -.8f, sand, .4f},
      {75, 1, scrub, 1.5f},
      {120, 6, scrub, 3},
      {150, 20, hill, 5},
      {300, 30, scrub, 9},
  };
  style.landscape = {
      .height = -1, .plain = {0xB98F58, Surface::Ground}, .horizon = Horizon::Hills, .skyline = {0xA97F58}, .skylineHeight = 190};
  return style;
}

static AreaStyle IndustryStyle() {
  const Brush barrier{0xB0A795, Surface::Concrete}, yard{0x6F7068, Surface::Concrete};
  AreaStyle style;
  style.road = {0x65625C, Surface::Road};
  style.right = {
      {8.9f, .06f, {0xC0B79F, Surface::Kerb}},
      Wall(11.7f, 0, yard),
      {11.75f, .9f, barrier},
      {12.1f, .9f, barrier},
      {12.3f, 0, barrier},
      {60, 0, yard},
      {280, 2, {0x66685A, Surface::Ground}, 1.5f},
  };
  style.left = style.right;
  style.landscape = {
      .height = -1, .plain = {0x7A7359, Surface::Ground}, .horizon = Horizon::Towers, .skyline = {0x6A6C66}, .skylineHeight = 150};
  return style;
}

static AreaStyle QuarryStyle() {
  const Brush gravel{0x8E7050, Surface::Ground}, barrier{0xCFC8BA, Surface::Concrete};
  // Level steps, and the rock faces between them
  const Brush step{0xA88A66, Surface::Ground};
  const Brush rust{0x8A5840, Surface::Strata}, ochre{0xA07C50, Surface::Strata}, cream{0xAE9676, Surface::Strata};
  AreaStyle style;
  style.road = {0x685A4E, Surface::Track};
  style.right = {
      {10.5f, .1f, gravel},
      Wall(12, .2f, gravel),
      {12.1f, 1.75f, barrier},
      {12.4f, 1.75f, barrier},
      {12.5f, .8f, barrier},
      {13.5f, .4f, gravel},
      {17, .5f, gravel, .4f},
      {18.6f, 5, ochre, .8f},
      {25, 5.4f, step, .4f},
      {27, 12, rust, 1},
      {36, 12.5f, step, .5f},
      {39, 21, cream, 1.4f},
      {52, 21.5f, step, .8f},
      {56, 33, ochre, 2},
      {76, 34, step, 1},
      {82, 46, rust, 3},
      {300, 52, step, 8},
  };
  style.left = {
      {10.5f, .1f, gravel},
      Wall(12, .2f, gravel),
      {12.1f, 1.75f, barrier},
      {12.4f, 1.75f, barrier},
      {12.5f, .8f, barrier},
      {13.5f, .3f, gravel},
      {34, .5f, gravel, .5f},
      {36.5f, 6.5f, cream, 1},
      {46, 7, step, .5f},
      {49, 15.5f, rust, 1.4f},
      {62, 16, step, .8f},
      {66, 27, ochre, 2},
      {86, 28, step, 1},
      {92, 42, cream, 3},
      {300, 50, step, 8},
  };
  style.landscape = {
      .height = 20, .plain = {0xC99A56, Surface::Ground}, .horizon = Horizon::Hills, .skyline = {0xC08A50}, .skylineHeight = 230};
  return style;
}

static AreaStyle RaisedFreewayStyle() {
  const Brush parapet{0x8E8482}, deck{0xA89C98, Surface::Concrete};
  AreaStyle style;
  style.road = {0x6C6870, Surface::Road};
  style.right = {
      Wall(9.5f, .02f, {0xB8ACA8, Surface::Kerb}),
      {9.52f, .3f, parapet},
      {9.55f, .75f, parapet},
      {9.9f, .75f, parapet},
      {10, -1.2f, deck},  // the underside of the bridge, which leads back to the middle of the road
      {7, -2.6f, deck},
      {0, -2.8f, deck},
  };
  style.left = style.right;
  style.landscape = {
      .height = -24, .plain = {0x6E6470, Surface::Ground}, .horizon = Horizon::Towers, .skyline = {0x6A6480}, .skylineHeight = 260};
  return style;
}

static AreaStyle TunnelStyle() {
  const Brush tile{0xB8CCD8, Surface::Concrete}, band{0x0E7C94}, vault{0x3A5064, Surface::Concrete};
  AreaStyle style;
  style.road = {0x565C66, Surface::Road};
  style.right = {
      {8.9f, .07f, {0xD8C9A8, Surface::Kerb}},
      Wall(9.8f, .08f, tile),
      {10.2f, 1.3f, tile},
      {10.4f, 1.9f, band},  // a coloured band along the wall
      {10.4f, 3.8f, tile},
      {9.4f, 5.8f, vault},
      {6.6f, 7.3f, vault},
      {0, 7.9f, vault},
  };
  style.left = style.right;
  style.closed = true;
  style.rampHeightFactor = .65f;
  style.lampHeight = 6.9f;
  style.lampColor = 0xFFD4A4;
  return style;
}

// ---- Siberia

static AreaStyle MountainStyle() {
  const Brush snow{0xD6E0EA, Surface::Snow}, rock{0x646E7C, Surface::Strata};
  AreaStyle style;
  style.road = {0x6F747C, Surface::Road};
  style.right = {
      {9.4f, .05f, snow},
      Wall(10.25f, .12f, snow),  // the guard rail
      {11, .25f, snow},
      {14, -1.2f, snow, .4f},
      {32, -13, rock, 2},
      {80, -34, snow, 6},
      {170, -52, snow, 8},
      {330, -40, snow, 14},
  };
  style.left = {
      {9.4f, .05f, snow},
      Wall(10.6f, .12f, snow),  // the slope's foot
      {13, 2, snow, .4f},
      {16, 8, rock, 2},
      {21, 10.5f, snow, 1.4f},
      {26, 21, rock, 3.4f},
      {48, 34, snow, 5},
      {90, 62, rock, 8},
      {170, 92, snow, 14},
      {330, 130, snow, 20},
  };
  style.landscape = {
      .height = -60, .plain = {0xDCE8F2, Surface::Snow}, .horizon = Horizon::Peaks, .skyline = {0x5E6C84}, .skylineHeight = 620};
  return style;
}

static AreaStyle BunkerStyle() {
  const Brush wall{0xA4AAAA, Surface::Concrete}, band{0xC8402E}, roof{0x868E90, Surface::Concrete};
  AreaStyle style;
  style.road = {0x6E7276, Surface::Road};
  style.right = {
      {8.8f, .06f, Brush::HazardEdge(0xD8B52C)},
      Wall(11, .06f, wall),
      {11, 1.5f, wall},
      {11, 1.8f, band},
      {11, 5.6f, wall},
      {8.8f, 7.4f, roof},
      {0, 7.4f, roof},
  };
  style.left = style.right;
  style.closed = true;
  style.maxRoofRaise = 3;
  style.rampHeightFactor = .85f;
  style.lampHeight = 6.9f;
  style.lampColor = 0xE2F0FF;
  return style;
}

static AreaStyle CaveStyle() {
  const Brush rubble{0x8C8494, Surface::Strata}, rock{0xA098AC, Surface::Strata};
  AreaStyle style;
  style.road = {0x756C74, Surface::Track};
  style.right = {
      {9.5f, .08f, rubble},
      Wall(11.5f, .2f, rubble),
      {14, 3.6f, rock, 1.3f},
      {14.5f, 7, rock, 1.6f},
      {11, 10.5f, rock, 1.5f},
      {5.5f, 12.5f, rock, 1.4f},
      {0, 13.2f, rock, 1},
  };
  style.left = style.right;
  style.closed = true;
  style.lampColor = 0xFFB060;
  return style;
}

static AreaStyle IceStyle() {
  const Brush snow{0xC6DCE8, Surface::Snow}, floe{0xA4CCDE, Surface::Snow}, sea{0x2F7C98, Surface::Water};
  const Brush darkIce{0x2A6C9E, Surface::Strata}, ice{0x58A9CC, Surface::Strata}, paleIce{0x8CC0D4, Surface::Strata};
  AreaStyle style;
  style.road = {0x7FB0C8, Surface::Track};
  style.right = {
      {10, .1f, snow},
      Wall(12, .2f, snow),
      {13.6f, 4.5f, darkIce, 1.5f},
      {15.5f, 10, ice, 2.4f},
      {24, 11.5f, snow, 1.2f},
      {27, 17, darkIce, 2.5f},
      {31, 24, paleIce, 3.5f},
      {70, 28, snow, 4},
      {300, 44, snow, 10},
  };
  style.left = {
      {10, .1f, snow},
      Wall(12, .2f, snow),
      {12.6f, 1.9f, floe, .2f},  // a ridge of ice
      {13.6f, 1.8f, snow, .2f},
      {15, .3f, snow, .3f},
      {40, -.3f, floe, .3f},
      {46, -1.2f, ice},
      {420, -1.2f, sea},
  };
  style.landscape = {
      .height = -1.4f, .plain = sea, .shore = snow, .horizon = Horizon::Peaks, .skyline = {0x5E8CAA}, .skylineHeight = 330};
  return style;
}

// ---- all areas

const AreaStyle& StyleOf(Area area) {
  static const AreaStyle styles[] = {// in the order of Area
      RiverStyle(), DocksStyle(), DowntownStyle(), FreewayStyle(), IndustryStyle(), QuarryStyle(), RaisedFreewayStyle(),
      TunnelStyle(), MountainStyle(), BunkerStyle(), CaveStyle(), IceStyle()};
  static_assert(std::size(styles) == size_t(Area::Count));
  return styles[size_t(area)];
}

int AreaStyle::WallIndex(float side) const {
  const std::vector<SectionPoint>& section = Section(side);
  return int(std::ranges::find(section, true, &SectionPoint::isWall) - section.begin());
}

float AreaStyle::WallDistance(float side) const { return Section(side)[size_t(WallIndex(side))].d; }

}  // namespace content
