// Gates on the road: the finish, and on endless tracks those that add time.
#include "content/race/RaceTemplates.h"
#include "content/tracks/MeshBuilder.h"
#include "content/tracks/PieceMaker.h"
#include "engine/core/Static.h"
#include "engine/render/Renderer.h"
#include "engine/storage/Resources.h"
#include "game/race/track/DistanceCheckPoint.h"

using namespace engine;

namespace content {
namespace {

constexpr float reach = PieceMaker::halfRoad + 3.2f, top = 8.6f;  // m: posts stand beside the road
const Brush steel{0x20262E}, white{0xF4F4F0}, black{0x14171C}, yellow{0xFFD400, Surface::Glow}, green{0x5AF860, Surface::Glow};

// Creates an object with a mesh of its own, which faces cars that come along z.
Ref<SceneObject> Build(const char* name, SceneObject* parent, void (*draw)(MeshBuilder&)) {
  static Static<std::vector<Owned<Mesh>>> built;
  Owned<Mesh>& mesh = built.emplace_back(new Mesh);
  MeshBuilder builder(*mesh);
  draw(builder);
  mesh->Changed();
  Ref<SceneObject> object = SceneObject::Create(name, parent);
  object->Add<MeshRenderer>()->mesh = mesh.get();
  return object;
}

void Posts(MeshBuilder& mesh, const Brush& light) {
  for (float x : {-reach, reach}) {
    mesh.Box({x, -1, 0}, {.8f, top + 1, .8f}, steel);
    mesh.Box({x, .6f, -.42f}, {.24f, top - 1.4f, .06f}, light);
  }
  mesh.Box({0, top, 0}, {reach * 2 + .8f, .3f, .8f}, steel);
}

void FinishLine(MeshBuilder& mesh) {
  Posts(mesh, yellow);
  constexpr int columns = 28, rows = 3;
  constexpr float cell = reach * 2 / columns;
  for (int i = 0; i < columns; ++i)
    for (int j = 0; j < rows; ++j) {
      const float x = -reach + float(i) * cell, y = top - float(j + 1) * cell;
      const Brush& brush = (i + j) % 2 ? black : white;
      mesh.Quad({x, y, -.3f}, {x, y + cell, -.3f}, {x + cell, y + cell, -.3f}, {x + cell, y, -.3f}, brush);
      mesh.Quad({x + cell, y, .3f}, {x + cell, y + cell, .3f}, {x, y + cell, .3f}, {x, y, .3f}, brush);
    }
  for (int i = 0; i < int(PieceMaker::halfRoad) * 2; ++i)  // and on the ground
    for (int j = 0; j < 3; ++j) {
      const float x = float(i) - PieceMaker::halfRoad, z = float(j) - 1.5f;
      mesh.Quad({x, .05f, z}, {x, .05f, z + 1}, {x + 1, .05f, z + 1}, {x + 1, .05f, z}, (i + j) % 2 ? black : white);
    }
}

constexpr float boardMiddle = top - 1.5f;  // m: below any roof

// A board in the middle of the arch, for the winner's place.
void PlaceBoard(MeshBuilder& mesh) {
  constexpr float width = 3.2f, height = 2.8f, tube = .14f;
  mesh.Box({0, boardMiddle - height / 2, 0}, {width, height, 1}, steel);
  for (float side : {-1.f, 1.f}) {
    mesh.Box({side * width / 2, boardMiddle - height / 2, .5f}, {tube, height, tube}, yellow);
    mesh.Box({0, boardMiddle + side * height / 2 - tube / 2, .5f}, {width, tube, tube}, yellow);
  }
}

void TimeGate(MeshBuilder& mesh) {
  Posts(mesh, yellow);
  mesh.Box({0, top - .5f, -.42f}, {reach * 2, .24f, .06f}, yellow);
  for (float x = -reach + 1.6f; x < reach - 1; x += 2.4f)  // chevrons that point down at the road
    for (float side : {-1.f, 1.f}) mesh.Beam({x + side * .7f, top - .8f, -.3f}, {x, top - 1.6f, -.3f}, .22f, yellow);
  mesh.Box({0, .02f, 0}, {PieceMaker::halfRoad * 2, .03f, .5f}, yellow);
}

void Spanners(MeshBuilder& mesh) {
  for (float side : {-1.f, 1.f}) {
    const Vector3 head(side * (reach + .1f), top + 2.6f, 0), foot(side * (reach + .1f), top + .6f, 0);
    mesh.Beam(foot, head, .34f, green);
    for (float jaw : {-1.f, 1.f}) {
      mesh.Beam(head, head + Vector3(jaw * .5f, .3f, 0), .3f, green);
      mesh.Beam(head + Vector3(jaw * .5f, .3f, 0), head + Vector3(jaw * .42f, .95f, 0), .3f, green);
    }
  }
}

const ResourceMaker timeGate("Race/CheckPoint", [](const std::string&) {
  Owned<SceneObject> gate = SceneObject::CreateTemplate("CheckPoint");
  Build("Gate", gate.get(), &TimeGate);
  gate->Add<DistanceCheckPoint>()->spanners = Build("Spanners", gate.get(), &Spanners);
  return gate;
});

}  // namespace

Ref<SceneObject> AddFinishLine(SceneObject& parent) {
  Ref<SceneObject> place = SceneObject::Create("Finish", &parent);
  Build("Line", place.Get(), &FinishLine);
  place->SetActive(false);
  return place;
}

std::vector<Ref<SceneObject>> AddWinnersArch(SceneObject& parent) {
  Build("Arch", &parent, &FinishLine);
  const Ref<SceneObject> board = Build("Board", &parent, &PlaceBoard), place = SceneObject::Create("Place", board);
  place->Transform()->SetLocalPosition({0, boardMiddle, .62f});
  place->Transform()->SetLocalRotation(Euler(0, 180, 0));  // towards the camera, which looks back
  place->Transform()->SetLocalScale(Vector3(2.1f));
  return AddPlaceNumbers(*place);
}

}  // namespace content
