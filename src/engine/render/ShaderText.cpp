#include "engine/render/ShaderText.h"
#include <algorithm>
#include <sstream>
#include <utility>
#include <vector>

namespace engine {

static bool IsInWord(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; }

template <class F> static void EachWord(std::string_view text, F callback) {
  for (size_t at = 0; at < text.size();) {
    size_t end = at;
    while (end < text.size() && IsInWord(text[end])) ++end;
    if (end > at) callback(std::string(text.substr(at, end - at)));
    at = end + 1;
  }
}

// "#if defined(ROAD) || defined(TRACK)", "#ifdef ROAD", "#ifndef ROAD": any of the words.
static bool IsTrue(const std::string& condition, const std::set<std::string>& defined) {
  bool any = false;
  EachWord(condition, [&](const std::string& word) { any |= defined.contains(word); });
  return any != condition.starts_with("#ifndef");
}

static std::string ActiveLines(const std::string& text, const std::set<std::string>& defined) {
  struct Branch {
    bool isActive;   // this branch is used
    bool wasActive;  // this branch or one before it is used
  };
  std::vector<Branch> branches;
  std::istringstream lines(text);
  std::string active;
  for (std::string line; std::getline(lines, line);) {
    line.erase(std::min(line.find("//"), line.size()));
    line.erase(line.find_last_not_of(" \r") + 1);
    bool isKept = false;
    if (line.starts_with("#line")) isKept = true;  // also in inactive branches, since the following line numbers depend on it
    else if (line.starts_with("#endif")) branches.pop_back();
    else if (line.starts_with("#else")) branches.back() = {!branches.back().wasActive, /*wasActive=*/true};
    else if (line.starts_with("#elif")) {
      const bool isTrue = !branches.back().wasActive && IsTrue(line, defined);
      branches.back() = {isTrue, isTrue || branches.back().wasActive};
    } else if (line.starts_with("#if")) {
      const bool isTrue = IsTrue(line, defined);
      branches.push_back({isTrue, isTrue});
    } else isKept = std::ranges::all_of(branches, &Branch::isActive);
    if (isKept) active += line;
    active += '\n';
  }
  return active;
}

// A function, or the text between two functions.
struct Section {
  size_t begin, end;
  std::string function;
};

static std::vector<Section> SplitSections(const std::string& text) {
  std::vector<Section> sections;
  // Start of the section, start of its last declaration, and the last character that isn't a blank.
  size_t begin = 0, declaration = 0, last = 0;
  int depth = 0;
  bool isFunction = false;
  for (size_t at = 0; at < text.size(); ++at) {
    const char c = text[at];
    if (c == '{') {
      if (depth == 0 && text[last] == ')') {
        const size_t open = text.find('(', declaration);
        size_t name = open;
        while (name > declaration && IsInWord(text[name - 1])) --name;
        sections.push_back({begin, declaration, ""});
        sections.push_back({declaration, at, text.substr(name, open - name)});
        isFunction = true;
      }
      ++depth;
    }
    if (c == '}') {
      --depth;
      if (depth == 0 && isFunction) {
        sections.back().end = at + 1;
        begin = at + 1;
        declaration = at + 1;
        isFunction = false;
      }
    }
    const bool endsDirective = c == '\n' && at > 0 && text[text.rfind('\n', at - 1) + 1] == '#';
    if (depth == 0 && (c == ';' || endsDirective)) declaration = at + 1;
    if (!std::isspace(static_cast<unsigned char>(c))) last = at;
  }
  sections.push_back({begin, text.size(), ""});
  return sections;
}

std::string Preprocess(const std::string& text, const std::set<std::string>& defined) {
  const std::string active = ActiveLines(text, defined);
  const std::vector<Section> sections = SplitSections(active);
  auto textOf = [&](const Section& section) { return std::string_view(active).substr(section.begin, section.end - section.begin); };
  std::set<std::string> usedNames{"main"};
  std::vector<bool> isUsed(sections.size());
  bool hasFoundMore;
  do {
    hasFoundMore = false;
    for (size_t i = 0; i < sections.size(); ++i) {
      if (isUsed[i] || !(sections[i].function.empty() || usedNames.contains(sections[i].function))) continue;
      isUsed[i] = true;
      hasFoundMore = true;
      EachWord(textOf(sections[i]), [&](std::string word) { usedNames.insert(std::move(word)); });
    }
  } while (hasFoundMore);
  std::string result;
  for (size_t i = 0; i < sections.size(); ++i) {
    if (isUsed[i]) result += textOf(sections[i]);
    else result.append(size_t(std::ranges::count(textOf(sections[i]), '\n')), '\n');
  }
  return result;
}

}  // namespace engine
