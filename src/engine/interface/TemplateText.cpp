#include "engine/interface/TemplateText.h"
#include <mutex>
#include <nlohmann/json.hpp>
#include <unordered_set>
#include "engine/core/Declaration.h"
#include "engine/interface/Template.h"

namespace engine {

std::string_view Intern(const std::string& text) {
  static std::mutex mutex;
  static auto& texts = *new std::unordered_set<std::string>;
  std::lock_guard lock(mutex);
  return *texts.insert(text).first;
}

Node* Node::Find(std::string_view name) {
  for (auto& [key, value] : members)
    if (key == name) return &value;
  return nullptr;
}

std::string Node::FieldText() const {
  if (kind != List) return std::string(text);
  std::string result;
  for (auto& [name, item] : members) {
    if (item.kind == List) {
      result += item.FieldText() + rowTerminator;
      continue;
    }
    if (!result.empty()) result += itemSeparator;
    result += item.text;
  }
  return result;
}

std::string_view ChildName(std::string_view field) {
  if (field.starts_with("m_")) return field.substr(2);
  return field.starts_with('_') ? field.substr(1) : field;
}

namespace {

using Json = nlohmann::json;

// Walks over the text and counts its lines.
struct Reader {
  using iterator_category = std::input_iterator_tag;
  using value_type = char;
  using difference_type = std::ptrdiff_t;
  using pointer = const char*;
  using reference = const char&;
  const char* at;
  int* line;
  const char& operator*() const { return *at; }
  Reader& operator++() {
    if (*at == '\n') ++*line;
    ++at;
    return *this;
  }
  Reader operator++(int) {
    Reader old = *this;
    ++*this;
    return old;
  }
  bool operator==(const Reader& o) const { return at == o.at; }
  bool operator!=(const Reader& o) const { return at != o.at; }
};

class Builder : public nlohmann::json_sax<Json> {
 public:
  Builder(std::string_view file, const int& line) : file(file), line(line) {}
  Node root;
  std::string error;

  bool null() override { return Add(Node::None, ""); }
  bool boolean(bool value) override { return Add(Node::Bool, value ? "true" : "false"); }
  bool number_integer(number_integer_t value) override { return Add(Node::Number, std::to_string(value)); }
  bool number_unsigned(number_unsigned_t value) override { return Add(Node::Number, std::to_string(value)); }
  bool number_float(number_float_t, const string_t& text) override { return Add(Node::Number, text); }
  bool string(string_t& text) override { return Add(Node::Text, text); }
  bool binary(binary_t&) override { return false; }
  bool start_object(size_t) override { return Add(Node::Map, "", /*opens=*/true); }
  bool start_array(size_t) override { return Add(Node::List, "", /*opens=*/true); }
  bool end_object() override {
    open.pop_back();
    return true;
  }
  bool end_array() override {
    open.pop_back();
    return true;
  }
  bool key(string_t& text) override {
    if (open.back()->Find(text)) {
      error = "\"" + text + "\" is defined twice";
      return false;
    }
    name = Intern(text);
    return true;
  }
  bool parse_error(size_t, const std::string&, const Json::exception& e) override {
    error = e.what();
    if (size_t from = error.find("- "); from != error.npos) error = error.substr(from + 2);
    else if (size_t colon = error.find(": "); colon != error.npos) error = error.substr(colon + 2);
    return false;
  }

 private:
  bool Add(Node::Kind kind, const std::string& text, bool opens = false) {
    Node node;
    node.kind = kind;
    node.line = line;
    node.text = Intern(text);
    node.file = file;
    Node* added = &root;
    if (open.empty()) root = std::move(node);
    else added = &open.back()->members.emplace_back(open.back()->kind == Node::Map ? name : "", std::move(node)).second;
    if (opens) open.push_back(added);
    return true;
  }
  const std::string_view file;
  const int& line;
  std::vector<Node*> open;  // lists and maps that enclose the current position
  std::string_view name;    // key of the next member
};

// Returns the position of the quotation mark that ends the string beginning at `start`.
size_t StringEnd(const std::string& text, size_t start) {
  size_t i = start + 1;
  while (i < text.size() && text[i] != '"') i += text[i] == '\\' ? 2 : 1;
  return i;
}

// Replaces a comma after the last item by a space, since the library accepts comments, but no trailing commas.
void RemoveTrailingCommas(std::string& text) {
  size_t comma = text.npos;
  for (size_t i = 0; i < text.size(); ++i) {
    char c = text[i];
    if (c == '"') i = StringEnd(text, i);
    else if (c == '/' && i + 1 < text.size() && text[i + 1] == '/') {
      i = text.find('\n', i);
      if (i == text.npos) return;
      continue;
    } else if (c == '/' && i + 1 < text.size() && text[i + 1] == '*') {
      i = text.find("*/", i);
      if (i == text.npos) return;
      ++i;
      continue;
    } else if (std::isspace((unsigned char)c)) continue;
    else if ((c == '}' || c == ']') && comma != text.npos) text[comma] = ' ';
    comma = c == ',' ? i : text.npos;
  }
}

}  // namespace

Node ReadNode(std::string text, const std::string& file) {
  RemoveTrailingCommas(text);
  int line = 1;
  Builder builder(Intern(file), line);
  Reader begin{text.data(), &line}, end{text.data() + text.size(), &line};
  if (!Json::sax_parse(begin, end, &builder, nlohmann::detail::input_format_t::json, /*strict=*/true, /*ignore_comments=*/true))
    throw TemplateError(file + ":" + std::to_string(line) + ": " + builder.error);
  return builder.root;
}

}  // namespace engine
