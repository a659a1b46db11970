#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <typeindex>
#include <typeinfo>
#include <utility>
#include <vector>
#include "engine/core/Assets.h"
#include "engine/core/Scene.h"
#include "engine/core/Text.h"

// Makers and readers, which create the resources for Resources.
namespace engine {

// Base class of ResourceMaker and ResourceReader. Each object creates resources of one type.
struct ResourceSource {
  enum Thread {
    OnMainThread,
    OnAnyThread  // for resources that need neither scene objects nor OpenGL: background loads create them on worker threads
  };
  struct Dependencies {
    const std::type_info* type = nullptr;
    std::function<std::vector<std::string>(const std::string& path)> paths;  // path: of the resource that needs them
  };
  std::type_index type;
  Thread thread;
  std::function<Owned<Object>(const std::string& path)> make;
  Dependencies dependencies = {};  // resources that this one is made from, if any; background loads create them first

 protected:
  // The type of resource that a function returns: Texture if it returns an Owned<Texture>. F: the function; A: its arguments
  template <class F, class... A> using ResourceType = typename std::invoke_result_t<F, A...>::element_type;
};

// Creates the resources whose paths match a pattern; the same path always gives the same resource. Define it as a static object in
// a source file:
//   static const ResourceMaker avatars("Textures/Avatars/*", [](const std::string& path) -> Owned<Texture> { … });
// "*" matches any text. Of several matching patterns, the longest wins. The function returns null if there is no such resource.
class ResourceMaker : public ResourceSource {
 public:
  using Paths = std::vector<std::string> (*)();
  // paths: lists the resources for Resources::LoadAll
  template <class F>
  ResourceMaker(std::string pattern, F make, Thread thread = OnMainThread, Paths paths = nullptr)
      : ResourceSource{typeid(ResourceType<F, const std::string&>), thread,
            [make](const std::string& path) -> Owned<Object> { return make(path); }},
        pattern(std::move(pattern)),
        paths(paths) {
    Register();
  }
  // dependsOn: resources that are loaded first. Use this to move the slow part of a resource to a worker thread, by making it a
  // resource of its own:
  //   ResourceMaker cars("Cars/*", &AssembleCar, ResourceMaker::From<CarMesh>(&MeshPathOfCar));
  template <class F>
  ResourceMaker(std::string pattern, F make, Dependencies dependsOn) : ResourceMaker(std::move(pattern), std::move(make)) {
    dependencies = dependsOn;
  }

  // For the constructor: each resource depends on another one.
  template <class T> static Dependencies From(std::string (*dependencyOf)(const std::string& path)) {
    return {&typeid(T), [dependencyOf](const std::string& path) { return std::vector{dependencyOf(path)}; }};
  }
  // For the constructor: all resources depend on the same ones.
  template <class T> static Dependencies From(std::vector<std::string> paths) {
    return {&typeid(T), [paths](const std::string&) { return paths; }};
  }

  const std::string& Pattern() const { return pattern; }
  std::vector<std::string> AllPaths() const;  // the pattern itself if it has no "*", otherwise what `paths` returns

 private:
  void Register();
  std::string pattern;
  Paths paths;
};

// Reads the files in assets/ with a certain ending. Files take precedence over makers:
//   static const ResourceReader png(".png", [](const std::string& bytes, const std::string& path) -> Owned<Texture> { … });
class ResourceReader : public ResourceSource {
 public:
  template <class F>
  ResourceReader(std::string extension, F read, Thread thread = OnMainThread)
      : ResourceSource{typeid(ResourceType<F, const std::string&, const std::string&>), thread,
            [read, extension](const std::string& path) -> Owned<Object> { return read(ReadAsset(path + extension), path); }},
        extension(std::move(extension)) {
    Register();
  }
  const std::string& Extension() const { return extension; }

 private:
  void Register();
  std::string extension;
};

}  // namespace engine
