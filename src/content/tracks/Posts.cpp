#include "content/tracks/Posts.h"
#include "content/cars/Models.h"
#include "content/effects/Effects.h"
#include "engine/storage/Resources.h"

namespace content {

void BuildLampPost(MeshBuilder& to, int side, float height, uint32_t colour, bool lit) {
  const float s = float(side);
  const Brush steel{0x4C525C};
  to.Column(Vector3(0), 0.13f, 0.08f, height, 5, steel, false);
  to.Beam(Vector3(0, height, 0), Vector3(-s * 2.6f, height + 0.5f, 0), 0.12f, steel);
  to.Box(Vector3(-s * 2.8f, height + 0.32f, 0), Vector3(1.3f, 0.14f, 0.42f), {colour, Surface::Glow, lit ? 0.f : 2.f}, steel);
}

// Whoever drives below it on the pavement is still seen: the camera passes below its crown, too.
void BuildTree(MeshBuilder& to, float crown, uint32_t shape) {
  constexpr float trunk = 6.4f;
  to.Column(Vector3(0), 0.16f, 0.12f, trunk + crown * 0.2f, 5, {0x4A3E38}, false);
  const float aside = shape % 2 ? 0.2f : -0.2f;
  const auto leaves = [&](Vector3 at, Vector3 size, uint32_t colour) {  // the sun shines through
    to.Puff(Vector3(0, trunk, 0) + at * crown, size * crown, shape + colour, {colour, Surface::Leaves, 0.15f}, 6, 4);
  };
  leaves({-aside, 0.34f, 0.1f}, {1, 0.7f, 1}, 0x456641);
  leaves({aside * 1.2f, 0.46f, aside}, {0.84f, 0.62f, 0.84f}, 0x517446);
  leaves({-aside * 0.2f, 0.64f, 0}, {0.7f, 0.6f, 0.7f}, 0x5F834B);
}

void BuildBollard(MeshBuilder& to) { to.Column(Vector3(0), 0.14f, 0.12f, 0.9f, 4, {0x2C3038}, false); }
void BuildSnowPole(MeshBuilder& to) { to.Box(Vector3(0), Vector3(0.16f, 2.6f, 0.16f), {0xF2602C}); }
void BuildMarker(MeshBuilder& to) {
  to.Box(Vector3(0), Vector3(0.22f, 1.7f, 0.22f), {0xF4EFE2}, {0xD8402C});
  to.Box(Vector3(0, 1.15f, 0), Vector3(0.26f, 0.3f, 0.26f), {0xFF5A3C, Surface::Glow});
}

void MarkPost(MeshBuilder& things, size_t since) {
  constexpr float slender = .2f;                      // m from its middle
  constexpr float thinsNear = -1, goesWithPost = -2;  // see surface.vert
  const Vector3 middle = things.ToPiece(Vector3(0));
  std::vector<Vertex>& all = things.Target().vertices;
  for (size_t i = since; i < all.size(); ++i) {
    const Vector3 off = all[i].position - middle;
    all[i].detail = {off.x, off.z, all[i].detail.z, std::hypot(off.x, off.z) < slender ? thinsNear : goesWithPost};
  }
}

// ---- as they fly off

static void Build(MeshBuilder& to, Post::Kind kind) {
  switch (kind) {
    case Post::Kind::Lamp: return BuildLampPost(to, 1, KovraEngine::LookOf(kind).height, 0xFFCF8A, false);
    case Post::Kind::Tree: return BuildTree(to, 3.2f, 1);
    case Post::Kind::Bollard: return BuildBollard(to);
    case Post::Kind::SnowPole: return BuildSnowPole(to);
    case Post::Kind::Marker: return BuildMarker(to);
  }
}

static const ResourceMaker fallingPosts("Track/FallingPosts/*", [](const std::string& path) {
  static constexpr Post::Kind kinds[] = {
      Post::Kind::Lamp, Post::Kind::Tree, Post::Kind::Bollard, Post::Kind::SnowPole, Post::Kind::Marker};
  const Post::Kind kind = *std::ranges::find(kinds, NameIn(path), [](Post::Kind each) { return KovraEngine::LookOf(each).name; });
  const KovraEngine::PostLook& look = KovraEngine::LookOf(kind);
  Owned<SceneObject> made = SceneObject::CreateTemplate(look.name);
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh, MeshBuilder::Kind::Moves);
  builder.Stand({0, -look.height * KovraEngine::postTurnsAbout, 0});
  Build(builder, kind);
  AddPiece(*made, "shape", std::move(mesh));
  if (kind == Post::Kind::Tree) MakeEffect("leaves", made.get())->object->Transform()->SetLocalPosition({0, look.height * .6f, 0});
  return made;
});

}  // namespace content
