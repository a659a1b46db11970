#pragma once
#include <string>

namespace engine {
class SceneObject;
struct TemplateNode;
}  // namespace engine

// The values in sample files; assets/samples/README.md describes them.

// Shows a text, a number or a picture in the first component of the object that can show it. Throws if there is none.
void ShowValue(engine::SceneObject& object, const engine::TemplateNode& value);

// Throws an error that names the node's place in the sample file.
[[noreturn]] void Fail(const engine::TemplateNode& node, const std::string& message);
