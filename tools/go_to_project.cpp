// Linked into each program and test: they read the project's files from its folder, in which ./run starts them. A
// program that is started elsewhere, as by an editor's debugger, changes to that folder before anything else of it
// runs.
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>

[[gnu::constructor(101)]] static void goToProject() {
  using namespace std::filesystem;
  const auto isProject = [](const path& folder) {
    std::error_code error;
    return is_directory(folder / "content/Configurations", error);
  };
  std::error_code error;
  const path caller = current_path(error), program = read_symlink("/proc/self/exe", error);
  if (isProject(caller)) return;
  path project = program.parent_path();
  while (!isProject(project) && project.has_relative_path()) project = project.parent_path();
  if (isProject(project)) {
    setenv("CALLED_FROM", caller.c_str(), 1);
    current_path(project, error);
  } else {
    std::fprintf(stderr, "%s: there is no folder 'content' of the game, neither here nor above the program\n",
                 program.filename().c_str());
  }
}
