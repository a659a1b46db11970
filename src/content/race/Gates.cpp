// Gates on the road: the finish, and the gates that add time on endless tracks. Lengths are in m: x to the right, y up, z in the
// direction of travel. So approaching cars see the side with the lower z.
#include "content/race/Gates.h"
#include <map>
#include "content/race/RaceNumbers.h"
#include "content/tracks/Course.h"
#include "content/tracks/MeshBuilder.h"
#include "engine/core/Static.h"
#include "engine/render/Renderer.h"
#include "engine/storage/ResourceMaker.h"
#include "game/race/track/DistanceCheckPoint.h"

using namespace engine;

namespace content {
namespace {

constexpr float postX = Course::halfRoadWidth + 3.2f;  // posts stand beside the road
constexpr float postWidth = .8f;
constexpr float archHeight = 8.6f;
constexpr float lightZ = -.42f;  // on the front of the posts
const Brush steel{0x20262E}, white{0xF4F4F0}, black{0x14171C}, yellow{0xFFD400, Surface::Glow}, green{0x5AF860, Surface::Glow};

// Builds two posts with strips of light, and the beam above the road.
void BuildArch(MeshBuilder& builder) {
  for (float x : {-postX, postX}) {
    builder.Box({x, -1, 0}, {postWidth, archHeight + 1, postWidth}, steel);
    builder.Box({x, .6f, lightZ}, {.24f, archHeight - 1.4f, .06f}, yellow);
  }
  builder.Box({0, archHeight, 0}, {postX * 2 + postWidth, .3f, postWidth}, steel);
}

// ---- the finish

const Brush& CheckerBrush(int column, int row) { return (column + row) % 2 ? black : white; }

// Builds a chequered band below the beam, with a face to either side.
void BuildArchBand(MeshBuilder& builder) {
  constexpr int columns = 28, rows = 3;
  constexpr float cell = postX * 2 / columns;
  constexpr float front = -.3f, back = .3f;
  for (int column = 0; column < columns; ++column)
    for (int row = 0; row < rows; ++row) {
      const Brush& brush = CheckerBrush(column, row);
      const float left = -postX + float(column) * cell, right = left + cell;
      const float bottom = archHeight - float(row + 1) * cell, top = bottom + cell;
      builder.Quad({left, bottom, front}, {left, top, front}, {right, top, front}, {right, bottom, front}, brush);
      builder.Quad({right, bottom, back}, {right, top, back}, {left, top, back}, {left, bottom, back}, brush);
    }
}

// Builds a chequered line across the road, in squares of 1 m.
void BuildRoadLine(MeshBuilder& builder) {
  constexpr int columns = int(Course::halfRoadWidth) * 2, rows = 3;
  constexpr float y = .05f;  // just above the road
  for (int column = 0; column < columns; ++column)
    for (int row = 0; row < rows; ++row) {
      const float x = float(column) - Course::halfRoadWidth;
      const float z = float(row) - rows / 2.f;
      builder.Quad({x, y, z}, {x, y, z + 1}, {x + 1, y, z + 1}, {x + 1, y, z}, CheckerBrush(column, row));
    }
}

void BuildFinishLine(MeshBuilder& builder) {
  BuildArch(builder);
  BuildArchBand(builder);
  BuildRoadLine(builder);
}

// ---- the board with the winner's place. Its frame and numbers are on the far side, because the winner stops there.

constexpr float boardCenterY = archHeight - 1.5f;  // just below the beam
constexpr float boardDepth = 1;

void BuildPlaceBoard(MeshBuilder& builder) {
  constexpr float width = 3.2f, height = 2.8f;
  constexpr float tube = .14f;  // thickness of the glowing frame
  constexpr float bottom = boardCenterY - height / 2, frameZ = boardDepth / 2;
  builder.Box({0, bottom, 0}, {width, height, boardDepth}, steel);
  for (float side : {-1.f, 1.f}) {
    builder.Box({side * width / 2, bottom, frameZ}, {tube, height, tube}, yellow);
    builder.Box({0, boardCenterY + side * height / 2 - tube / 2, frameZ}, {width, tube, tube}, yellow);
  }
}

// ---- gates that add time

void BuildTimeGate(MeshBuilder& builder) {
  constexpr float chevronSpacing = 2.4f, chevronHalfWidth = .7f, chevronZ = -.3f;
  constexpr float chevronTop = archHeight - .8f, chevronTip = archHeight - 1.6f;
  BuildArch(builder);
  builder.Box({0, archHeight - .5f, lightZ}, {postX * 2, .24f, .06f}, yellow);
  for (float x = -postX + 1.6f; x < postX - 1; x += chevronSpacing)  // chevrons that point down at the road
    for (float side : {-1.f, 1.f})
      builder.Beam({x + side * chevronHalfWidth, chevronTop, chevronZ}, {x, chevronTip, chevronZ}, /*thickness=*/.22f, yellow);
  builder.Box({0, .02f, 0}, {Course::halfRoadWidth * 2, .03f, .5f}, yellow);  // a line across the road
}

// Builds spanners above both posts, shown if the gate repairs the car.
void BuildSpanners(MeshBuilder& builder) {
  for (float side : {-1.f, 1.f}) {
    const float x = side * (postX + .1f);
    const Vector3 handle(x, archHeight + .6f, 0), head(x, archHeight + 2.6f, 0);
    builder.Beam(handle, head, /*thickness=*/.34f, green);
    for (float jaw : {-1.f, 1.f}) {
      const Vector3 bend = head + Vector3(jaw * .5f, .3f, 0);
      const Vector3 tip = head + Vector3(jaw * .42f, .95f, 0);
      builder.Beam(head, bend, /*thickness=*/.3f, green);
      builder.Beam(bend, tip, /*thickness=*/.3f, green);
    }
  }
}

// ---- objects

// Adds an object with the mesh that a function builds. Each mesh is built once, since races load gates again.
Ref<SceneObject> AddGateMesh(const char* name, SceneObject* parent, void (*build)(MeshBuilder&)) {
  static Static<std::map<void (*)(MeshBuilder&), Owned<Mesh>>> meshes;
  Owned<Mesh>& mesh = meshes[build];
  if (!mesh) {
    mesh = Owned<Mesh>(new Mesh);
    MeshBuilder builder(*mesh);
    build(builder);
    mesh->Changed();
  }
  const Ref<SceneObject> object = SceneObject::Create(name, parent);
  object->Add<MeshRenderer>()->mesh = mesh.get();
  return object;
}

const ResourceMaker timeGate("Race/CheckPoint", [](const std::string&) {
  Owned<SceneObject> gate = SceneObject::CreateTemplate("CheckPoint");
  AddGateMesh("Gate", gate.get(), &BuildTimeGate);
  gate->Add<DistanceCheckPoint>()->spanners = AddGateMesh("Spanners", gate.get(), &BuildSpanners);
  return gate;
});

}  // namespace

Ref<SceneObject> AddFinishLine(SceneObject& parent) {
  const Ref<SceneObject> finishLine = SceneObject::Create("Finish", &parent);
  AddGateMesh("Line", finishLine.Get(), &BuildFinishLine);
  finishLine->SetActive(false);
  return finishLine;
}

std::vector<Ref<SceneObject>> AddWinnersArch(SceneObject& parent) {
  AddGateMesh("Arch", &parent, &BuildFinishLine);
  const Ref<SceneObject> board = AddGateMesh("Board", &parent, &BuildPlaceBoard);
  const Ref<SceneObject> numbers = SceneObject::Create("Place", board);
  numbers->Transform()->SetLocalPosition({0, boardCenterY, boardDepth / 2 + .12f});
  numbers->Transform()->SetLocalRotation(Euler(0, 180, 0));
  numbers->Transform()->SetLocalScale(Vector3(2.1f));
  return AddPlaceNumbers(*numbers);
}

}  // namespace content
