#include "core/extensions/TextExtensions.h"
#include <charconv>
#include <filesystem>
#include "core/RandomNorv.h"
#include "engine/core/Curve.h"
#include "engine/core/Text.h"

std::string NorvUtils::FormatJson(std::string_view json) {
  std::string out;
  int level = 0;
  bool isInString = false, isEscaped = false;
  auto newLine = [&] {
    if (level < 0) throw std::invalid_argument("the JSON has too many closing brackets");
    out += '\n';
    out.append(size_t(level) * 4, ' ');
  };
  for (char c : json) {
    if (c == '"' && !isEscaped) isInString = !isInString;
    isEscaped = c == '\\' && !isEscaped;
    if (isInString) out += c;
    else if (c == ',') {
      out += c;
      newLine();
    } else if (c == '{' || c == '[') {
      out += c;
      ++level;
      newLine();
    } else if (c == '}' || c == ']') {
      --level;
      newLine();
      out += c;
    } else out += c;
  }
  return out;
}

int64_t NorvUtils::GetFileSize(const std::string& FilePath) {
  const std::filesystem::path path(FilePath);
  std::error_code error;
  if (!std::filesystem::is_directory(path.parent_path(), error)) return -1;
  const auto size = std::filesystem::file_size(path, error);
  return error ? 0 : int64_t(size);
}

namespace Norv::Extensions {

std::string ToCamelCase(std::string_view input) {
  std::string out;
  if (input.starts_with(' ')) input.remove_prefix(1);
  bool isFirst = true;
  while (true) {
    const size_t end = input.find(' ');
    const std::string_view word = input.substr(0, end);
    out += isFirst ? std::string(word) : engine::UpperFirst(word);
    if (end == input.npos) return out;
    input.remove_prefix(end + 1);
    isFirst = false;
  }
}
std::string ToPascalCase(std::string_view input) { return engine::UpperFirst(ToCamelCase(input)); }
std::string OnlyAlphabetical(std::string_view input) {
  std::string out(input);
  std::erase_if(out, [](char c) { return c >= '0' && c <= '9'; });
  return out;
}
bool IsWhiteSpace(char32_t c) {
  return c == ' ' || (c >= 9 && c <= 13) || c == 0x85 || c == 0xA0 || c == 0x1680 || (c >= 0x2000 && c <= 0x200A) || c == 0x2028 ||
      c == 0x2029 || c == 0x202F || c == 0x205F || c == 0x3000;
}
std::string Trim(std::string_view text) {
  std::string_view trimmed, rest = text;
  while (!rest.empty()) {
    const char* start = rest.data();
    if (IsWhiteSpace(engine::TakeCharacter(rest))) continue;
    if (trimmed.empty()) trimmed = {start, 0};
    trimmed = {trimmed.data(), size_t(rest.data() - trimmed.data())};
  }
  return std::string(trimmed);
}
void ReplaceAll(std::string& text, std::string_view from, std::string_view to) {
  for (size_t position = text.find(from); position != text.npos; position = text.find(from, position + to.size()))
    text.replace(position, from.size(), to);
}

std::string ToHex24Bit(engine::Color color) {
  char text[40];
  std::snprintf(text, sizeof text, "%02X%02X%02X", int(color.r * 255), int(color.g * 255), int(color.b * 255));
  return text;
}
engine::Color HexToColor(std::string_view hexString) {
  uint32_t rgb = 0;
  const char* end = hexString.data() + 6;
  if (hexString.size() < 6 || std::from_chars(hexString.data(), end, rgb, 16).ptr != end)
    throw std::invalid_argument("invalid colour: " + std::string(hexString));
  return engine::Color::Hex(rgb);
}
engine::Color HsbToColor(float hue, float saturation, float brightness, float alpha) {
  const float v = brightness, h = hue * 360, chroma = saturation * v, low = v - chroma;
  // Within each 60 degrees of the hue, one channel rises or falls, and the two others stay.
  auto rise = [&](float from) { return low + (h - from) * chroma / 60; };
  auto fall = [&](float to) { return low + (to - h) * chroma / 60; };
  engine::Color c{v, v, v, alpha};
  if (saturation != 0) {
    if (h < 60) c = {v, rise(0), low, alpha};
    else if (h < 120) c = {fall(120), v, low, alpha};
    else if (h < 180) c = {low, v, rise(120), alpha};
    else if (h < 240) c = {low, fall(240), v, alpha};
    else if (h < 300) c = {rise(240), low, v, alpha};
    else if (h <= 360) c = {v, low, fall(360), alpha};
    else c = {0, 0, 0, alpha};
  }
  return {engine::Clamp01(c.r), engine::Clamp01(c.g), engine::Clamp01(c.b), alpha};
}

engine::Color RandomColor() {
  const float r = RandomNorv::Value(), g = RandomNorv::Value(), b = RandomNorv::Value();
  return {r, g, b, 1};
}

engine::Color GetColorTemperature(float p) {
  static const engine::Gradient colors({{0, HexToColor("1e419b")}, {.25f, HexToColor("9dcbec")}, {.5f, HexToColor("ffffff")},
      {.75f, HexToColor("fed116")}, {1, HexToColor("ee1c25")}});
  return colors.Evaluate((p + 1) * .5f);
}

}  // namespace Norv::Extensions
