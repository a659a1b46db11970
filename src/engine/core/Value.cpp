#include "engine/core/Value.h"
#include <nlohmann/json.hpp>
#include <optional>
#include "engine/core/Text.h"

namespace engine {

template <class T> static std::string NumberToText(T number) {  // the shortest text that reads back the same
  std::string text;
  AppendNumber(text, number);
  return text;
}

// Converts the number to a text and back, since 0.1f as a double would be 0.10000000149.
Value::Value(float value) : Value(double(value)) { ReadNumber(NumberToText(value), data.real); }
Value::Value(std::string text) : kind(Kind::Text) { data.text = new std::string(std::move(text)); }

void Value::MoveFrom(List& list) {
  data.list = new List(std::move(list));
  kind = Kind::List;
}

void Value::MoveFrom(Map& map) {
  data.map = new Map(std::move(map));
  kind = Kind::Map;
}

Value::Value(const Value& other) : kind(other.kind), data(other.data) {
  switch (kind) {
    case Kind::Text: data.text = new std::string(*other.data.text); break;
    case Kind::List: data.list = new List(*other.data.list); break;
    case Kind::Map: data.map = new Map(*other.data.map); break;
    default: break;
  }
}

void Value::Free() {
  switch (kind) {
    case Kind::Text: delete data.text; break;
    case Kind::List: delete data.list; break;
    case Kind::Map: delete data.map; break;
    default: break;
  }
}

bool operator==(const Value& a, const Value& b) {
  if (a.kind != b.kind) return false;
  switch (a.kind) {
    case Value::Kind::None: return true;
    case Value::Kind::Bool: return a.data.boolean == b.data.boolean;
    case Value::Kind::Long: return a.data.integer == b.data.integer;
    case Value::Kind::Double: return a.data.real == b.data.real;
    case Value::Kind::Text: return *a.data.text == *b.data.text;
    case Value::Kind::List: return *a.data.list == *b.data.list;
    case Value::Kind::Map: return *a.data.map == *b.data.map;
  }
  return false;
}

bool Value::AsBool() const { return kind == Kind::Bool ? data.boolean : AsDouble() != 0; }

int64_t Value::AsLong() const {
  if (kind == Kind::Long) return data.integer;
  const double value = AsDouble();
  if (std::isnan(value)) return 0;
  if (value >= 0x1p63) return INT64_MAX;
  if (value < -0x1p63) return INT64_MIN;
  return int64_t(value);
}

double Value::AsDouble() const {
  if (kind == Kind::Long) return double(data.integer);
  return kind == Kind::Double ? data.real : 0;
}

template <class T> static const T& OrEmpty(const T* value) {
  static const T empty;
  return value ? *value : empty;
}

const std::string& Value::AsText() const { return OrEmpty(IsText() ? data.text : nullptr); }
const Value::List& Value::AsList() const { return OrEmpty(IsList() ? data.list : nullptr); }
const Value::Map& Value::AsMap() const { return OrEmpty(IsMap() ? data.map : nullptr); }

std::string Value::ToText() const {
  if (IsNone()) return "";
  return IsText() ? AsText() : WriteJson(*this);
}

const Value& Value::operator[](std::string_view key) const {
  auto found = AsMap().find(key);
  return OrEmpty(found == AsMap().end() ? nullptr : &found->second);
}

const Value& Value::operator[](size_t index) const { return OrEmpty(index < AsList().size() ? &AsList()[index] : nullptr); }

bool Value::Has(std::string_view key) const { return AsMap().contains(key); }
size_t Value::Count() const { return IsMap() ? AsMap().size() : AsList().size(); }

Value::Map& Value::EditMap() {
  if (IsNone()) *this = Map();
  if (!IsMap()) throw std::logic_error("members can only be added to a map");
  return *data.map;
}

Value::List& Value::EditList() {
  if (IsNone()) *this = List();
  if (!IsList()) throw std::logic_error("items can only be added to a list");
  return *data.list;
}

Value& Value::Set(std::string_view key, Value value) { return EditMap()[key] = std::move(value); }
Value& Value::Add(Value value) { return EditList().emplace_back(std::move(value)); }

// ---- JSON

namespace {
constexpr size_t maxDepth = 100;  // chosen: far more than any data needs, and few enough for recursive functions such as Write

// Builds a Value while the library parses a text: the library calls one of these functions for each part of it.
struct Reader : nlohmann::json_sax<nlohmann::json> {
  Value root;
  std::vector<Value*> containers;  // lists and maps that enclose the current position
  std::string memberName;          // key of the next member

  Value& AddValue(Value value) {
    if (containers.empty()) {
      root = std::move(value);
      return root;
    }
    Value& container = *containers.back();
    return container.IsMap() ? container.Set(memberName, std::move(value)) : container.Add(std::move(value));
  }
  bool Open(Value value) {
    if (containers.size() == maxDepth)
      throw std::invalid_argument("JSON is nested more than " + std::to_string(maxDepth) + " levels deep");
    containers.push_back(&AddValue(std::move(value)));
    return true;
  }
  bool Close() {
    containers.pop_back();
    return true;
  }

  bool null() override {
    AddValue(nullptr);
    return true;
  }
  bool boolean(bool value) override {
    AddValue(value);
    return true;
  }
  bool number_integer(int64_t value) override {
    AddValue(value);
    return true;
  }
  bool number_unsigned(uint64_t value) override {
    AddValue(value > INT64_MAX ? Value(double(value)) : Value(value));
    return true;
  }
  bool number_float(double value, const std::string&) override {
    AddValue(value);
    return true;
  }
  bool string(std::string& value) override {
    AddValue(std::move(value));
    return true;
  }
  bool binary(binary_t&) override { return false; }
  bool start_object(size_t) override { return Open(Value::Map()); }
  bool key(std::string& value) override {
    memberName = std::move(value);
    return true;
  }
  bool end_object() override { return Close(); }
  bool start_array(size_t) override { return Open(Value::List()); }
  bool end_array() override { return Close(); }
  bool parse_error(size_t at, const std::string&, const nlohmann::detail::exception& error) override {
    // The library's message is "[json.exception…] parse error at line 1, column 5: syntax error …; last read: …". The last part is
    // left out, since it can be long, and contain secrets of the player.
    std::string_view what = error.what();
    what = what.substr(std::min(what.size(), what.find(": ")));
    const std::string reason(what.substr(0, what.find("; last read: ")));  // ": syntax error …"
    throw std::invalid_argument("invalid JSON at byte " + std::to_string(at) + reason);
  }
};

std::string Quoted(std::string_view text) {
  return nlohmann::json(text).dump(
      /*indent=*/-1, /*indent_char=*/' ', /*ensure_ascii=*/false, nlohmann::json::error_handler_t::replace);
}

std::string NumberToJson(double number) {
  if (!std::isfinite(number)) return "null";
  const std::string text = NumberToText(number);
  const bool isWhole = text.find_first_of(".e") == text.npos;
  return isWhole ? text + ".0" : text;
}

using Indentation = std::optional<size_t>;  // in spaces; nullopt writes everything on a single line

void BeginLine(std::string& out, Indentation indentation) {
  if (!indentation) return;
  out += '\n';
  out.append(*indentation, ' ');
}

void Write(std::string& out, const Value& value, Indentation indentation) {
  const Indentation inner = indentation ? Indentation(*indentation + 2) : std::nullopt;
  const char* comma = "";
  switch (value.GetKind()) {
    case Value::Kind::None: out += "null"; break;
    case Value::Kind::Bool: out += value.AsBool() ? "true" : "false"; break;
    case Value::Kind::Long: out += NumberToText(value.AsLong()); break;
    case Value::Kind::Double: out += NumberToJson(value.AsDouble()); break;
    case Value::Kind::Text: out += Quoted(value.AsText()); break;
    case Value::Kind::List:
      out += '[';
      for (auto& entry : value.AsList()) {
        out += comma;
        comma = ",";
        BeginLine(out, inner);
        Write(out, entry, inner);
      }
      if (value.Count()) BeginLine(out, indentation);
      out += ']';
      break;
    case Value::Kind::Map:
      out += '{';
      for (auto& [key, entry] : value.AsMap()) {
        out += comma;
        comma = ",";
        BeginLine(out, inner);
        out += Quoted(key);
        out += indentation ? ": " : ":";
        Write(out, entry, inner);
      }
      if (value.Count()) BeginLine(out, indentation);
      out += '}';
      break;
  }
}
}  // namespace

Value ReadJson(std::string_view text) {
  Reader reader;
  nlohmann::json::sax_parse(text, &reader);
  return std::move(reader.root);
}

std::string WriteJson(const Value& value, bool indented) {
  std::string out;
  Write(out, value, indented ? Indentation(0) : std::nullopt);
  return out;
}

}  // namespace engine
