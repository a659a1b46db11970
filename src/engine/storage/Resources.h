#pragma once
#include <set>
#include <typeindex>
#include "engine/core/Assets.h"
#include "engine/core/Pointers.h"
#include "engine/core/Routine.h"
#include "engine/core/Scene.h"

namespace engine {

inline std::string NameIn(std::string_view path) { return std::string(path.substr(path.rfind('/') + 1)); }  // behind the last slash

// Where resources of one type come from. Those that need no scene objects and no OpenGL can be made Anywhere: then loads in
// the background run on other threads.
class ResourceSource {
 public:
  enum Place { OnMainThread, Anywhere };

 protected:
  friend struct Resources;
  struct Base {
    const std::type_info* type = nullptr;
    std::function<std::vector<std::string>(const std::string& of)> paths;
  };
  template <class F, class... A> using Made = typename std::invoke_result_t<F, A...>::element_type;
  using Make = std::function<Owned<Object>(const std::string& path)>;
  ResourceSource(std::type_index type, Place place, Make make) : type(type), place(place), make(std::move(make)) {}
  std::type_index type;
  Place place;
  Make make;
  Base base;  // what it is made from, if those are resources, too
};

// Answers the paths that fit a pattern, always with the same thing for the same path. A static in its source file:
//   static const ResourceMaker avatars("Textures/Avatars/*", [](const std::string& path) -> Owned<Texture> { … });
// "*" stands for any text. Of several that fit, the one that names the most of the path wins. None: there is no such thing.
// One that can say which paths it answers is asked for all of them by LoadAll.
class ResourceMaker : public ResourceSource {
 public:
  using Paths = std::vector<std::string> (*)();
  template <class F>
  ResourceMaker(std::string pattern, F make, Place place = OnMainThread, Paths paths = nullptr)
      : ResourceSource(typeid(Made<F, const std::string&>), place,
            [make](const std::string& path) { return Owned<Object>(make(path).release()); }),
        pattern(std::move(pattern)),
        paths(paths) {
    Add();
  }
  // What takes long about a thing can be a resource of its own, made Anywhere: loads in the background make it first.
  template <class T> static Base From(std::string (*path)(const std::string& of)) {
    return {&typeid(T), [path](const std::string& of) { return std::vector{path(of)}; }};
  }
  template <class T> static Base From(std::vector<std::string> paths) {
    return {&typeid(T), [paths](const std::string&) { return paths; }};
  }
  template <class F> ResourceMaker(std::string pattern, F make, Base from) : ResourceMaker(std::move(pattern), std::move(make)) {
    base = from;
  }

 private:
  friend struct Resources;
  void Add();
  std::vector<std::string> AllPaths() const;  // without a star: its own; else those that it tells
  std::string pattern;
  Paths paths;
};

// Reads the files in assets/ that have a certain ending; a file goes before any maker:
//   static const ResourceReader png(".png", [](const std::string& bytes, const std::string& path) -> Owned<Texture> { … });
class ResourceReader : public ResourceSource {
 public:
  template <class F>
  ResourceReader(std::string ending, F read, Place place = OnMainThread)
      : ResourceSource(typeid(Made<F, const std::string&, const std::string&>), place,
            [read, ending](const std::string& path) { return Owned<Object>(read(ReadAsset(path + ending), path).release()); }),
        ending(std::move(ending)) {
    Add();
  }

 private:
  friend struct Resources;
  void Add();
  std::string ending;
};

// A load in the background: co_await it, or ask each frame.
class ResourceLoad {
 public:
  bool IsDone() const { return done; }

 protected:
  friend struct Resources;
  std::string path;
  const std::type_info* type = nullptr;
  Ref<Object> object;
  std::vector<std::shared_ptr<ResourceLoad>> bases;  // it waits for these
  bool done = false;
};
template <class T> class ResourceRequest : public ResourceLoad {
 public:
  Ref<T> Result() const;  // none while it isn't done, and for what is missing
};

// Everything that is loaded by a path without an ending, "Textures/Cases/gold". It is loaded once and kept until unloaded. A
// template is a SceneObject in no scene: Load<SceneObject>(path)->Copy(); asked for by the class of a component, that one is
// given. What is missing gives none, and one line in the log.
struct Resources {
  template <class T> static Ref<T> Load(const std::string& path) { return Part<T>(Find(path, Type<T>())); }
  // One after the other, in the frames to come; the highest priority first.
  template <class T> static Shared<ResourceRequest<T>> LoadAsync(const std::string& path, int priority = 0) {
    auto request = MakeShared<ResourceRequest<T>>();
    Queue(request, path, Type<T>(), priority);
    return request;
  }
  // All that lies in a folder and in those below it, by path: the files, and what makers know by name.
  template <class T> static std::vector<Ref<T>> LoadAll(const std::string& folder) {
    std::vector<Ref<T>> all;
    for (auto& path : PathsIn(folder, Type<T>()))
      if (Ref<T> one = Load<T>(path)) all.push_back(one);
    return all;
  }
  template <class T> static bool Exists(const std::string& path) { return Answers(path, Type<T>()); }

  // Pictures only give back their memory, so that whoever still shows them can; anything else is destroyed.
  static void Unload(Ref<Object> resource);
  static void UnloadFolder(const std::string& folder);  // destroys all that was loaded from there, and whatever is in use with it
  static Wait UnloadUnused();                           // all pictures; those still shown take their memory again
  static std::vector<std::pair<std::string, Ref<Object>>> AllLoaded();  // by path: for developers
  static void Serve();                                                  // by the frame

 private:
  template <class T> friend class ResourceRequest;
  template <class T> static constexpr bool isPart = std::is_base_of_v<Component, T>;
  template <class T> static const std::type_info& Type() {
    if constexpr (isPart<T>) return typeid(SceneObject);
    else return typeid(T);
  }
  template <class T> static Ref<T> Part(const Ref<Object>& object) {
    if constexpr (isPart<T>) return object ? object.As<SceneObject>()->template Get<T>() : nullptr;
    else return object.As<T>();
  }
  static Ref<Object> Find(const std::string& path, const std::type_info& type);
  static std::set<std::string> PathsIn(std::string folder, std::type_index type);
  static bool Answers(const std::string& path, std::type_index type);
  static const ResourceSource* SourceOf(const std::string& path, std::type_index type);  // none: nobody answers
  static void MakeElsewhere(std::shared_ptr<ResourceLoad> load, const ResourceSource& source);
  static void Queue(std::shared_ptr<ResourceLoad> load, const std::string& path, const std::type_info& type, int priority);
};
template <class T> Ref<T> ResourceRequest<T>::Result() const { return Resources::Part<T>(object); }

}  // namespace engine
