#pragma once
#include <functional>
#include <set>
#include <string>
#include <string_view>
#include <typeindex>
#include <typeinfo>
#include <utility>
#include <vector>
#include "engine/core/Assets.h"
#include "engine/core/Scene.h"  // included for the makers, most of which create scene objects
#include "engine/core/Text.h"   // BaseName: most makers need the last part of the path

namespace engine {

// Creates resources of one type for Resources. A ResourceReader reads them from files, a ResourceMaker generates those without a
// file.
struct ResourceSource {
  enum Thread {
    OnMainThread,
    OnAnyThread  // for resources that need neither scene objects nor OpenGL: background loads create them on worker threads
  };
  // Other resources that a resource is made from. Background loads create them first.
  struct Dependencies {
    const std::type_info* type = nullptr;                                    // null: there are none
    std::function<std::vector<std::string>(const std::string& path)> paths;  // path: of the resource that needs them
  };
  std::type_index type;
  Thread thread;
  std::function<Owned<Object>(const std::string& path)> make;  // returns null if there is no such resource
  Dependencies dependencies = {};

  // Returns the reader of the resource's file, or else the maker with the longest matching pattern; null if there is neither.
  static const ResourceSource* Find(const std::string& path, std::type_index type);
  // Returns the paths of the resources in a folder and its subfolders: those of files, and those that makers list.
  static std::set<std::string> ListPaths(const std::string& folder, std::type_index type);

 protected:
  // The type of resource that a function returns: Texture if it returns an Owned<Texture>. F: the function; A: its arguments
  template <class F, class... A> using ResourceType = typename std::invoke_result_t<F, A...>::element_type;
};

// Generates the resources whose paths match a pattern; the same path always gives the same resource. Define it as a static object
// in a source file:
//   static const ResourceMaker avatars("Textures/Avatars/*", [](const std::string& path) -> Owned<Texture> { … });
// "*" matches any text.
class ResourceMaker : public ResourceSource {
 public:
  using PathList = std::vector<std::string> (*)();
  const std::string pattern;
  const PathList listPaths;  // lists the resources for Resources::LoadAll; null: only a pattern without "*" is listed

  template <class F>
  ResourceMaker(std::string pattern, F make, Thread thread = OnMainThread, PathList listPaths = nullptr)
      : ResourceSource{typeid(ResourceType<F, const std::string&>), thread,
            [make](const std::string& path) -> Owned<Object> { return make(path); }},
        pattern(std::move(pattern)),
        listPaths(listPaths) {
    Register();
  }
  // Use this to move the slow part of a resource to a worker thread, by making it a resource of its own:
  //   ResourceMaker cars("Cars/*", &AssembleCar, ResourceMaker::From<CarMesh>(&MeshPathOfCar));
  template <class F>
  ResourceMaker(std::string pattern, F make, Dependencies dependsOn) : ResourceMaker(std::move(pattern), std::move(make)) {
    dependencies = std::move(dependsOn);
  }

  // Each resource is made from one other resource. The function returns the path of that other resource.
  template <class T> static Dependencies From(std::string (*dependencyOf)(const std::string& path)) {
    return {&typeid(T), [dependencyOf](const std::string& path) { return std::vector{dependencyOf(path)}; }};
  }
  // All resources are made from the resources with these paths.
  template <class T> static Dependencies From(std::vector<std::string> paths) {
    return {&typeid(T), [paths](const std::string&) { return paths; }};
  }

 private:
  void Register();
};

// Reads the files in assets/ with a certain ending. Files take precedence over makers:
//   static const ResourceReader png(".png", [](const std::string& bytes, const std::string& path) -> Owned<Texture> { … });
class ResourceReader : public ResourceSource {
 public:
  const std::string extension;

  template <class F>
  ResourceReader(std::string extension, F read, Thread thread = OnMainThread)
      : ResourceSource{typeid(ResourceType<F, const std::string&, const std::string&>), thread,
            [read, extension](const std::string& path) -> Owned<Object> { return read(ReadAsset(path + extension), path); }},
        extension(std::move(extension)) {
    Register();
  }

 private:
  void Register();
};

}  // namespace engine
