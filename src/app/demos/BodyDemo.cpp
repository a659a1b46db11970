// A physics body that the player can push, to try out the physics alone: ./play --demo body
#include <charconv>
#include "app/demos/Demo.h"
#include "app/demos/DemoStage.h"
#include "core/Layers.h"
#include "core/extensions/TextExtensions.h"
#include "engine/core/Core.h"
#include "engine/core/Text.h"
#include "engine/input/Input.h"
#include "engine/interface/DeveloperPanel.h"
#include "engine/physics/Contact.h"
#include "engine/physics/RigidBody.h"
#include "engine/render/Camera.h"
#include "tools/DebugDraw.h"
#include "tools/Fields.h"

using namespace engine;

namespace {

// The settings of SpringCar as numbers and as a text such as "0.5:2:0.9:", which developers can copy and paste.
class PrototypeCarSettings {
 public:
  explicit PrototypeCarSettings(const std::vector<float>& values) { SaveData(values); }
  // Throws std::invalid_argument if a part isn't a number.
  explicit PrototypeCarSettings(const std::string& text) : data(text) {
    for (const std::string& piece : Norv::Extensions::Split(text, ':')) dataFloats.push_back(piece.empty() ? 0 : ToNumber(piece));
  }
  void SaveData(const std::vector<float>& values) {
    dataFloats = values;
    data.clear();
    for (const float value : values) {
      char digits[32];
      const auto [end, error] = std::to_chars(digits, std::end(digits), value, std::chars_format::general, /*precision=*/7);
      data.append(digits, end);
      data += ':';
    }
  }
  const std::vector<float>& Values() const { return dataFloats; }
  const std::string& ToString() const { return data; }

 private:
  static float ToNumber(const std::string& piece) {
    float value = 0;
    if (!ReadNumber(Norv::Extensions::Trim(piece), value)) throw std::invalid_argument(piece + " isn't a number");
    return value;
  }
  std::string data;               // the text
  std::vector<float> dataFloats;  // the numbers
};

// A first prototype of a car, without springs or wheels yet: a box that slides over the ground. The Up key pushes it, Left and
// Right turn it. It accelerates and turns by a fixed amount in each frame, so its speed depends on the frame rate.
class SpringCar : public DeveloperPanel {
 public:
  Ref<Transform> gridCorner;  // corner of the grid on the ground

  void AtCreation() override {
    rigidBody = object->Get<RigidBody>();
    rigidBody->SetCenterOfMass({0, -.5f, 0});
  }
  void EachFrame() override {
    if (Input::IsHeld(Key::Up)) velocity += object->Transform()->Forward() * Vector3(push, 0, push);
    const float steering = float(Input::IsHeld(Key::Right)) - float(Input::IsHeld(Key::Left));
    if (steering != 0) object->Transform()->SetEulerAngles(object->Transform()->EulerAngles() + Vector3(0, steering * turn, 0));
    rigidBody->SetVelocity({velocity.x, rigidBody->Velocity().y, velocity.z});  // gravity keeps control of the height
    velocity *= retention;
  }
  void Draw() override {
    GizmoGrid{.columns = 10, .rows = 8, .cellSize = {4, 4}}.Draw(DebugDraw(), *gridCorner);
    BeginToolWindow("Body");
    ImGui::TextUnformatted("Up: push    Left, right: turn");
    ImGui::Text("%.1f m/s", Magnitude(rigidBody->Velocity()));
    bool changed = ImGui::SliderFloat("Push", &push, 0, 5);
    changed |= ImGui::SliderFloat("Turn", &turn, 0, 10);
    changed |= ImGui::SliderFloat("Retention", &retention, 0, 1);
    if (changed) settings.SaveData({push, turn, retention});
    std::string text = settings.ToString();
    if (TextField("Settings", text)) ApplySettings(text);
    ImGui::End();
  }

 private:
  void ApplySettings(const std::string& text) {
    try {
      settings = PrototypeCarSettings(text);
      const std::vector<float>& values = settings.Values();
      if (values.size() < 3) throw std::invalid_argument("the settings need three numbers: " + text);
      push = values[0];
      turn = values[1];
      retention = values[2];
    } catch (const std::invalid_argument& fault) {
      LogWarning(fault.what());
    }
  }
  Ref<RigidBody> rigidBody;
  Vector3 velocity{0};    // horizontal target velocity in m/s, which the body gets in each frame
  float push = .5f;       // m/s per frame
  float turn = 2;         // degrees per frame
  float retention = .9f;  // fraction of the speed that remains after each frame
  PrototypeCarSettings settings{std::vector<float>{push, turn, retention}};
};

// A leftover of early tracks, which contained objects that restarted the race when the car touched them. Now such an object only
// logs a warning, so that developers can find and remove it. The red box of this demo is an example.
class DebugResetEngineTrigger : public Component {
 public:
  void AtContactBegin(const Contact& contact) override {
    if (contact.object && contact.object->layer == Layers::EnginePlayer)
      LogWarning("### resetting the engine no longer works. why did this get triggered?");
  }
};

}  // namespace

static const Demo body("body", "a rigid body to push around", [](const std::string&) {
  const DemoStage stage;
  stage.camera->object->Transform()->SetPosition({0, 9, -15});
  stage.camera->object->Transform()->LookAt({0, 0, 2});
  Ref<BoxCollider> ground = SceneObject::Create("ground")->Add<BoxCollider>();
  ground->object->layer = Layers::EngineGround;
  ground->SetSize({200, 1, 200});
  ground->SetCenter({0, -.5f, 0});
  constexpr float startHeight = .6f;  // height in m at which boxes begin; they are about 1 m high, so they drop a little
  auto makeBox = [](const std::string& name, Vector3 position, Vector3 size, Color color) {
    Ref<SceneObject> box = MakeBox(name, position, size, color);
    box->Add<BoxCollider>();
    box->Add<RigidBody>();
    return box;
  };
  Ref<SceneObject> car = makeBox("car", {0, startHeight, -6}, {1.8f, 1.1f, 4}, Color::Hex(0xF2A900));
  car->layer = Layers::EnginePlayer;
  Ref<Transform> gridCorner = SceneObject::Create("corner")->Transform();
  gridCorner->SetPosition({-20, .01f, -12});
  car->Add<SpringCar>()->gridCorner = gridCorner;
  // Two rows of three boxes, one on top of the other.
  constexpr float boxDistance = 2.1f, rowHeight = 1.1f;  // m
  for (int row = 0; row < 2; ++row)
    for (int column = -1; column <= 1; ++column) {
      const Vector3 position(float(column) * boxDistance, startHeight + float(row) * rowHeight, 5);
      const Ref<SceneObject> box = makeBox("box", position, Vector3(1), Color::Hex(0x2F7BE6));
      box->layer = Layers::EngineSmashable;
    }
  makeBox("reset trigger", {6, startHeight, 5}, Vector3(1), Color::Hex(0xC03028))->Add<DebugResetEngineTrigger>();
  return PictureAfter{1};
});
