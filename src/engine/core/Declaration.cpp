#include "engine/core/Declaration.h"

namespace engine {

void Declaration::Field(std::string_view name, float& field) { Add({name, &field, &fieldType<float>}); }
void Declaration::Field(std::string_view name, std::string& field) { Add({name, &field, &fieldType<std::string>}); }
void Declaration::Field(std::string_view name, bool& field) { Add({name, &field, &fieldType<bool>}); }
void Declaration::Field(std::string_view name, int& field) { Add({name, &field, &fieldType<int>}); }

void Declaration::Add(const Entry& entry) { fields.push_back(entry); }
void Declaration::AddOperation(std::string_view name, bool (*call)(Component* c, std::string_view argument)) {
  operations.push_back({name, call});
}

void Declaration::CopyFieldsFrom(const Declaration& other, const CopyContext& context) const {
  // Both declarations list the same fields, since both objects have the same class.
  for (size_t i = 0; i < fields.size(); ++i) fields[i].type->copy(fields[i].field, other.fields[i].field, context);
}

}  // namespace engine
