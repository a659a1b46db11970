// A hilly ground that can be painted with the mouse: ./play --demo paint
#include "app/demos/Demo.h"
#include "app/demos/DemoStage.h"
#include "core/Timers.h"
#include "engine/core/Core.h"
#include "engine/input/Input.h"
#include "engine/interface/DeveloperPanel.h"
#include "engine/physics/Collider.h"
#include "engine/render/Renderer.h"
#include "tools/Fields.h"
#include "tools/Guides.h"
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
      paint->Draw(Guides(*camera));
      if (Input::IsMouseHeld()) paint->Paint(ray);
    }
    BeginTool("Brush");
    ImGui::SliderFloat("Value", &paint->value, 0, 2);
    ImGui::SliderFloat("Opacity", &paint->opacity, 0, 1);
    ImGui::SliderFloat("Size", &paint->brushSize, .5f, 10);
    ImGui::SliderFloat("Hardness", &paint->brushHardness, 0, 1);
    if (ImGui::Button("Black")) paint->FloodBlack();
    ImGui::SameLine();
    if (ImGui::Button("Blue")) paint->FloodBlue();
    ImGui::End();
  }
};

Owned<Mesh> MakeHills() {
  constexpr int side = 81;
  Owned<Mesh> mesh(new Mesh);
  auto height = [](float x, float z) { return std::sin(x * .35f) * std::cos(z * .3f) * 1.2f; };
  for (int z = 0; z < side; ++z)
    for (int x = 0; x < side; ++x) {
      const Vector2 at = Vector2(x - side / 2, z - side / 2) * .5f;
      const Vector3 slope(
          height(at.x - .1f, at.y) - height(at.x + .1f, at.y), .2f, height(at.x, at.y - .1f) - height(at.x, at.y + .1f));
      mesh->vertices.push_back(
          {.position = {at.x, height(at.x, at.y), at.y}, .normal = Normalized(slope), .detail = {5, 5, 10, 10}});
      if (!x || !z) continue;
      const uint32_t last = uint32_t(mesh->vertices.size() - 1), left = last - 1, below = last - side, both = below - 1;
      mesh->triangles.insert(mesh->triangles.end(), {both, left, last, both, last, below});
    }
  mesh->Changed();
  return mesh;
}
Static<std::vector<Owned<Mesh>>> meshes;

}  // namespace

static const Demo paint("paint", "a ground whose vertices can be painted", [](const std::string&) {
  Timers::Instance();
  const DemoStage stage(content::Hour::Day);
  stage.floor->SetActive(false);
  stage.camera->object->Transform()->SetPosition({0, 14, -20});
  stage.camera->object->Transform()->LookAt({0, 0, 0});
  meshes.push_back(MakeHills());
  Ref<SceneObject> ground = DemoStage::Box("ground", Vector3(0), Vector3(1), Colour::Hex(0xFFFFFF));
  ground->Get<MeshRenderer>()->mesh = meshes.back().get();
  ground->Add<MeshCollider>()->SetMesh(meshes.back().get());
  Ref<PaintTester> tester = SceneObject::Create("tester")->Add<PaintTester>();
  tester->camera = stage.camera;
  tester->paint = ground->Add<MeshPaint>();
  tester->paint->brushSize = 3;
  tester->paint->Flood(Colour::Hex(0x6A7048));
  return 1.f;
});
