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

Owned<Mesh> MakeHills() {
  constexpr int gridSize = 81;  // vertices per side
  Owned<Mesh> mesh(new Mesh);
  auto height = [](float x, float z) { return std::sin(x * .35f) * std::cos(z * .3f) * 1.2f; };
  for (int z = 0; z < gridSize; ++z)
    for (int x = 0; x < gridSize; ++x) {
      const Vector2 point = Vector2(x - gridSize / 2, z - gridSize / 2) * .5f;
      constexpr float step = .1f;  // m to each side, over which the slope is measured
      const Vector3 normal(height(point.x - step, point.y) - height(point.x + step, point.y), 2 * step,
          height(point.x, point.y - step) - height(point.x, point.y + step));
      // The shader draws lines at the edges of faces. This detail places each vertex 5 m from the edges of a face of 10 m x 10 m,
      // so that there are no lines.
      constexpr Vector4 farFromEdges(5, 5, 10, 10);
      mesh->vertices.push_back(
          {.position = {point.x, height(point.x, point.y), point.y}, .normal = Normalized(normal), .detail = farFromEdges});
      if (!x || !z) continue;
      // Two triangles for the square between this vertex and its neighbours.
      const uint32_t current = uint32_t(mesh->vertices.size() - 1), left = current - 1, below = current - gridSize,
                     belowLeft = below - 1;
      mesh->triangles.insert(mesh->triangles.end(), {belowLeft, left, current, belowLeft, current, below});
    }
  mesh->Changed();
  return mesh;
}
Static<Owned<Mesh>> hills;  // renderers and colliders don't own their meshes

}  // namespace

static const Demo paint("paint", "a brush that paints the vertex colours of a mesh", [](const std::string&) {
  const DemoStage stage(content::Hour::Day);
  stage.floor->SetActive(false);
  stage.camera->object->Transform()->SetPosition({0, 14, -20});
  stage.camera->object->Transform()->LookAt({0, 0, 0});
  hills = MakeHills();
  // Creates the ground as a box, which already has a suitable material, and replaces the box's mesh by the hills.
  Ref<SceneObject> ground = MakeBox("ground", Vector3(0), Vector3(1), Color::Hex(0xFFFFFF));
  ground->Get<MeshRenderer>()->mesh = hills.get();
  ground->Add<MeshCollider>()->SetMesh(hills.get());
  Ref<PaintTester> tester = SceneObject::Create("tester")->Add<PaintTester>();
  tester->camera = stage.camera;
  tester->paint = ground->Add<MeshPaint>();
  tester->paint->brushSize = 3;
  tester->paint->Flood(Color::Hex(0x6A7048));
  return PictureAfter{1};
});
