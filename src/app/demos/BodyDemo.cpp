// A physics body that the player can push, to try out the physics alone: ./play --demo body
#include <charconv>
#include "app/demos/Demo.h"
#include "app/demos/DemoStage.h"
#include "core/Layers.h"
#include "core/extensions/TextExtensions.h"
#include "engine/core/Core.h"
#include "engine/core/Split.h"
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

// Numbers as a text such as "0.5:2:0.9:", which developers can copy and paste.
class PrototypeCarSettings {
 public:
  explicit PrototypeCarSettings(const std::vector<float>& values) { SaveData(values); }
  // Throws std::invalid_argument if a part isn't a number.
  explicit PrototypeCarSettings(const std::string& text) : data(text) {
    for (const std::string& part : engine::Split(text, ':')) dataFloats.push_back(part.empty() ? 0 : ToNumber(part));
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
  static float ToNumber(const std::string& text) {
    float value = 0;
    if (!ReadNumber(Norv::Extensions::Trim(text), value)) throw std::invalid_argument(text + " isn't a number");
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
    ImGui::SliderFloat("Push", &push, 0, 5);
    ImGui::SliderFloat("Turn", &turn, 0, 10);
    ImGui::SliderFloat("Retention", &retention, 0, 1);
    std::string settings = PrototypeCarSettings(std::vector{push, turn, retention}).ToString();
    if (TextField("Settings", settings)) ApplySettings(settings);
    ImGui::End();
  }

 private:
  void ApplySettings(const std::string& text) {
    try {
      const std::vector<float> values = PrototypeCarSettings(text).Values();
      if (values.size() < 3) throw std::invalid_argument("the settings need three numbers: " + text);
      push = values[0];
      turn = values[1];
      retention = values[2];
    } catch (const std::invalid_argument& fault) {
      LogWarning(fault.what());
    }
  }

  float push = .5f;       // m/s per frame
  float turn = 2;         // degrees per frame
  float retention = .9f;  // fraction of the speed that remains after each frame
  Ref<RigidBody> rigidBody;
  Vector3 velocity{0};  // horizontal target velocity in m/s, which the body gets in each frame
};

// Logs a warning when the player's car touches the object. Early tracks contained such objects to restart the race, which no longer
// works. The warning helps developers to find and remove them.
class DebugResetEngineTrigger : public Component {
 public:
  void AtContactBegin(const Contact& contact) override {
    if (contact.object && contact.object->layer == Layers::EnginePlayer)
      LogWarning("### resetting the engine no longer works. why did this get triggered?");
  }
};

// ---- the scene. The car stands before a wall of boxes and looks at it, towards +z.

void AddGround() {
  const Ref<BoxCollider> ground = SceneObject::Create("ground")->Add<BoxCollider>();
  ground->object->layer = Layers::EngineGround;
  ground->SetSize({200, 1, 200});
  ground->SetCenter({0, -.5f, 0});  // so that its upper side is at height 0
}

Ref<SceneObject> AddBody(const std::string& name, Vector3 position, Vector3 size, Color color) {
  const Ref<SceneObject> box = MakeBox(name, position, size, color);
  box->Add<BoxCollider>();
  box->Add<RigidBody>();
  return box;
}

constexpr float startHeight = .6f;  // m, of the bodies' centres; they are about 1 m high, so they drop a little at first

void AddCar() {
  const Ref<SceneObject> car = AddBody("car", {0, startHeight, -6}, {1.8f, 1.1f, 4}, Color::Hex(0xF2A900));
  car->layer = Layers::EnginePlayer;
  const Ref<Transform> gridCorner = SceneObject::Create("corner")->Transform();
  gridCorner->SetPosition({-20, 0, -12});
  car->Add<SpringCar>()->gridCorner = gridCorner;
}

// Adds two rows of three boxes, one on top of the other.
void AddWall() {
  constexpr float columnDistance = 2.1f, rowDistance = 1.1f;  // m
  for (int row = 0; row < 2; ++row)
    for (int column = -1; column <= 1; ++column) {
      const Vector3 position(float(column) * columnDistance, startHeight + float(row) * rowDistance, 5);
      AddBody("box", position, Vector3(1), Color::Hex(0x2F7BE6))->layer = Layers::EngineSmashable;
    }
}

PictureAfter Begin(const std::string&) {
  const DemoStage stage;
  stage.camera->object->Transform()->SetPosition({0, 9, -15});
  stage.camera->object->Transform()->LookAt({0, 0, 2});
  AddGround();
  AddCar();
  AddWall();
  AddBody("reset trigger", {6, startHeight, 5}, Vector3(1), Color::Hex(0xC03028))->Add<DebugResetEngineTrigger>();
  return PictureAfter{1};
}

const Demo demo("body", "a rigid body to push around", &Begin);

}  // namespace
