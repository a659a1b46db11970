// Gates on the road: the finish, and the gates that add time on endless tracks.
#include "content/race/Gates.h"
#include <map>
#include "content/tracks/Course.h"
#include "content/tracks/MeshBuilder.h"
#include "engine/core/Static.h"
#include "engine/render/Renderer.h"
#include "engine/storage/ResourceMaker.h"
#include "game/race/track/DistanceCheckPoint.h"

using namespace engine;

namespace content {
namespace {

constexpr float postX = Course::halfRoadWidth + 3.2f;  // m; posts stand beside the road
constexpr float archHeight = 8.6f;                     // m
constexpr float lightZ = -.42f;                        // m; on the front of the posts
const Brush steel{0x20262E}, white{0xF4F4F0}, black{0x14171C}, yellow{0xFFD400, Surface::Glow}, green{0x5AF860, Surface::Glow};

using DrawFunction = void (*)(MeshBuilder&);

// Creates an object with the drawn mesh, which faces cars that come along z. Each mesh is made once, since races load gates again.
Ref<SceneObject> AddGateMesh(const char* name, SceneObject* parent, DrawFunction draw) {
  static Static<std::map<DrawFunction, Owned<Mesh>>> meshes;
  Owned<Mesh>& mesh = meshes[draw];
  if (!mesh) {
    mesh = Owned<Mesh>(new Mesh);
    MeshBuilder builder(*mesh);
    draw(builder);
    mesh->Changed();
  }
  Ref<SceneObject> object = SceneObject::Create(name, parent);
  object->Add<MeshRenderer>()->mesh = mesh.get();
  return object;
}

void BuildPosts(MeshBuilder& builder, const Brush& light) {
  for (float x : {-postX, postX}) {
    builder.Box({x, -1, 0}, {.8f, archHeight + 1, .8f}, steel);
    builder.Box({x, .6f, lightZ}, {.24f, archHeight - 1.4f, .06f}, light);
  }
  builder.Box({0, archHeight, 0}, {postX * 2 + .8f, .3f, .8f}, steel);
}

// Builds a chequered band below the arch, with a face to either side.
void BuildArchBand(MeshBuilder& builder) {
  constexpr int columns = 28, rows = 3;
  constexpr float cell = postX * 2 / columns;
  for (int column = 0; column < columns; ++column)
    for (int row = 0; row < rows; ++row) {
      const float x = -postX + float(column) * cell, y = archHeight - float(row + 1) * cell;
      const Brush& brush = (column + row) % 2 ? black : white;
      builder.Quad({x, y, -.3f}, {x, y + cell, -.3f}, {x + cell, y + cell, -.3f}, {x + cell, y, -.3f}, brush);
      builder.Quad({x + cell, y, .3f}, {x + cell, y + cell, .3f}, {x, y + cell, .3f}, {x, y, .3f}, brush);
    }
}

// Builds a chequered line across the road, in squares of 1 m.
void BuildRoadLine(MeshBuilder& builder) {
  constexpr int columns = int(Course::halfRoadWidth) * 2, rows = 3;
  constexpr float y = .05f;  // just above the road
  for (int column = 0; column < columns; ++column)
    for (int row = 0; row < rows; ++row) {
      const float x = float(column) - Course::halfRoadWidth, z = float(row) - rows / 2.f;
      builder.Quad({x, y, z}, {x, y, z + 1}, {x + 1, y, z + 1}, {x + 1, y, z}, (column + row) % 2 ? black : white);
    }
}

void BuildFinishLine(MeshBuilder& builder) {
  BuildPosts(builder, yellow);
  BuildArchBand(builder);
  BuildRoadLine(builder);
}

constexpr float boardCenterY = archHeight - 1.5f;  // m; the board hangs just below the arch

// Builds a board in the middle of the arch, for the winner's place.
void BuildPlaceBoard(MeshBuilder& builder) {
  constexpr float width = 3.2f, height = 2.8f, tube = .14f;
  builder.Box({0, boardCenterY - height / 2, 0}, {width, height, 1}, steel);
  for (float side : {-1.f, 1.f}) {
    builder.Box({side * width / 2, boardCenterY - height / 2, .5f}, {tube, height, tube}, yellow);
    builder.Box({0, boardCenterY + side * height / 2 - tube / 2, .5f}, {width, tube, tube}, yellow);
  }
}

void BuildTimeGate(MeshBuilder& builder) {
  BuildPosts(builder, yellow);
  builder.Box({0, archHeight - .5f, lightZ}, {postX * 2, .24f, .06f}, yellow);
  for (float x = -postX + 1.6f; x < postX - 1; x += 2.4f)  // chevrons that point down at the road
    for (float side : {-1.f, 1.f})
      builder.Beam({x + side * .7f, archHeight - .8f, -.3f}, {x, archHeight - 1.6f, -.3f}, .22f, yellow);
  builder.Box({0, .02f, 0}, {Course::halfRoadWidth * 2, .03f, .5f}, yellow);
}

// Builds spanners above both posts, shown if the gate repairs the car.
void BuildSpanners(MeshBuilder& builder) {
  for (float side : {-1.f, 1.f}) {
    const float x = side * (postX + .1f);
    const Vector3 handle(x, archHeight + .6f, 0), head(x, archHeight + 2.6f, 0);
    builder.Beam(handle, head, .34f, green);
    for (float jaw : {-1.f, 1.f}) {
      const Vector3 bend = head + Vector3(jaw * .5f, .3f, 0), tip = head + Vector3(jaw * .42f, .95f, 0);
      builder.Beam(head, bend, .3f, green);
      builder.Beam(bend, tip, .3f, green);
    }
  }
}

const ResourceMaker timeGate("Race/CheckPoint", [](const std::string&) {
  Owned<SceneObject> gate = SceneObject::CreateTemplate("CheckPoint");
  AddGateMesh("Gate", gate.get(), &BuildTimeGate);
  gate->Add<DistanceCheckPoint>()->spanners = AddGateMesh("Spanners", gate.get(), &BuildSpanners);
  return gate;
});

}  // namespace

Ref<SceneObject> AddFinishLine(SceneObject& parent) {
  Ref<SceneObject> finishLine = SceneObject::Create("Finish", &parent);
  AddGateMesh("Line", finishLine.Get(), &BuildFinishLine);
  finishLine->SetActive(false);
  return finishLine;
}

std::vector<Ref<SceneObject>> AddWinnersArch(SceneObject& parent) {
  AddGateMesh("Arch", &parent, &BuildFinishLine);
  const Ref<SceneObject> board = AddGateMesh("Board", &parent, &BuildPlaceBoard);
  const Ref<SceneObject> numbers = SceneObject::Create("Place", board);
  numbers->Transform()->SetLocalPosition({0, boardCenterY, .62f});
  numbers->Transform()->SetLocalRotation(Euler(0, 180, 0));  // towards the camera, which looks back
  numbers->Transform()->SetLocalScale(Vector3(2.1f));
  return AddPlaceNumbers(*numbers);
}

}  // namespace content
