// A hilly ground that can be painted with the mouse: ./play --demo paint
#include "app/demos/Demo.h"
#include "app/demos/DemoStage.h"
#include "engine/core/Core.h"
#include "engine/input/Input.h"
#include "engine/interface/DeveloperPanel.h"
#include "engine/physics/Collider.h"
#include "engine/render/Renderer.h"
#include "tools/DebugDraw.h"
#include "tools/Fields.h"
#include "tools/MeshPaint.h"

using namespace engine;

namespace {

class PaintTester : public DeveloperPanel {
 public:
  Ref<Camera> camera;
  Ref<MeshPaint> paint;

  void Draw() override {
    if (!ImGui::GetIO().WantCaptureMouse) {
      const Camera::Ray ray = camera->ScreenRay(Input::MousePosition());
      paint->Preview(*camera->object->Transform(), ray);
      paint->Draw(DebugDraw(*camera));
      if (Input::IsMouseHeld()) paint->Paint(ray);
    }
    BeginToolWindow("Brush");
    ImGui::SliderFloat("Value", &paint->value, 0, 2);
    ImGui::SliderFloat("Opacity", &paint->opacity, 0, 1);
    ImGui::SliderFloat("Size", &paint->brushSize, .5f, 10);
    ImGui::SliderFloat("Hardness", &paint->brushHardness, 0, 1);
    if (ImGui::Button("Fill with black")) paint->FloodBlack();
    ImGui::SameLine();
    if (ImGui::Button("Fill with blue")) paint->FloodBlue();
    ImGui::End();
  }
};

// ---- the hills: a square grid of vertices around the origin. All lengths are in m.

float HeightAt(float x, float z) { return std::sin(x * .35f) * std::cos(z * .3f) * 1.2f; }

Vector3 NormalAt(float x, float z) {
  constexpr float step = .1f;  // to each side, over which the slope is measured
  const float slopeX = HeightAt(x + step, z) - HeightAt(x - step, z), slopeZ = HeightAt(x, z + step) - HeightAt(x, z - step);
  return Normalized(Vector3(-slopeX, 2 * step, -slopeZ));
}

Owned<Mesh> MakeHills() {
  constexpr int gridSize = 81;  // vertices per side
  constexpr float cellSize = .5f;
  // The shader draws lines at the edges of faces. This detail places each vertex 5 m from the edges of a face of 10 m x 10 m, so
  // that there are no lines.
  constexpr Vector4 farFromEdges(5, 5, 10, 10);
  Owned<Mesh> mesh(new Mesh);
  for (int row = 0; row < gridSize; ++row)
    for (int column = 0; column < gridSize; ++column) {
      const float x = float(column - gridSize / 2) * cellSize, z = float(row - gridSize / 2) * cellSize;
      mesh->vertices.push_back({.position = {x, HeightAt(x, z), z}, .normal = NormalAt(x, z), .detail = farFromEdges});
    }

  // Two triangles for each cell
  for (uint32_t row = 1; row < gridSize; ++row)
    for (uint32_t column = 1; column < gridSize; ++column) {
      const uint32_t farRight = row * gridSize + column;
      const uint32_t farLeft = farRight - 1;
      const uint32_t nearRight = farRight - gridSize;
      const uint32_t nearLeft = nearRight - 1;
      mesh->triangles.insert(mesh->triangles.end(), {nearLeft, farLeft, farRight, nearLeft, farRight, nearRight});
    }
  mesh->Changed();
  return mesh;
}
Static<Owned<Mesh>> hills;  // renderers and colliders don't own their meshes

Ref<SceneObject> AddHills() {
  hills = MakeHills();
  // A box already has a suitable material, so only its mesh is replaced.
  const Ref<SceneObject> ground = MakeBox("ground", Vector3(0), Vector3(1), Color::Hex(0xFFFFFF));
  ground->Get<MeshRenderer>()->mesh = hills.get();
  ground->Add<MeshCollider>()->SetMesh(hills.get());
  return ground;
}

// ---- the demo

PictureAfter Begin(const std::string&) {
  const DemoStage stage(content::Hour::Day);
  stage.floor->SetActive(false);
  stage.camera->object->Transform()->SetPosition({0, 14, -20});
  stage.camera->object->Transform()->LookAt({0, 0, 0});

  const Ref<PaintTester> tester = SceneObject::Create("tester")->Add<PaintTester>();
  tester->camera = stage.camera;
  tester->paint = AddHills()->Add<MeshPaint>();
  tester->paint->brushSize = 3;
  tester->paint->Flood(Color::Hex(0x6A7048));
  return PictureAfter{1};
}

const Demo demo("paint", "a brush that paints the vertex colours of a mesh", &Begin);

}  // namespace
