#pragma once
// Objects made from the files of content/. Tree.h describes their text.
//
//   HeroCard* card = Template::create<HeroCard>(list, &container);   // from content/.../HeroCard.template
//
// A file is read when it is first needed, and again when it has changed since: a window shows an edit when it is opened
// the next time. Mistakes are logged with file and line, and the rest of the file is used.

#include "engine/core/ClassName.h"
#include "engine/core/Object.h"

namespace engine {

class Template {
 public:
  // None if there is no such template; the log says so.
  static Object* create(std::string_view name, Object* parent, Container* container = nullptr);
  template <class T> static T* create(Object* parent, Container* container = nullptr) {
    Object* object = create(shortName(className(typeid(T))), parent, container);
    return object ? object->below<T>() : nullptr;
  }

  // The template's original object, which create() copies. It lies in no loaded scene and is never active.
  static Object* prototype(std::string_view name);

  // Registers a function that makes templates without a file, such as one for each sound: it adds the object `name`
  // below the parent, or returns none for a name that it doesn't know.
  // To fill a field Horn::m_Sound that would stay empty, the engine asks the function for the name Horn.Sound; to fill
  // a list Horn::m_Sounds, for Horn.Sounds1, Horn.Sounds2 and so on.
  using Maker = std::function<Object*(std::string_view name, Object& parent)>;
  static bool addMaker(Maker make);

  // The object that a name means in a field of `owner`: one below the owner, one elsewhere in the same template or
  // scene, or a template. Throws std::runtime_error if there is none.
  static Object& referred(const struct Value& from, Object& owner);

  // A top-level object of a scene. build() leaves it switched off; isOn tells whether it is to be switched on
  // afterwards.
  struct Root {
    Ref<Object> object;
    bool isOn;
  };
  // Adds the objects that a scene's file describes to the active scene, and returns the top-level ones.
  static std::vector<Root> build(const std::string& file);
  // The same in steps of a few hundred objects, so that the program's frames go on meanwhile.
  class SceneBuild {
   public:
    explicit SceneBuild(const std::string& file);
    ~SceneBuild();
    float goOn();  // builds the next step; returns how much of the scene is done, from 0 to 1
    const std::vector<Root>& roots() const;

   private:
    std::unique_ptr<class SceneBuilder> m_Builder;
  };

  // Builds every template and logs what is wrong with it, as `./run templates` does. Returns the number of mistakes.
  // Templates whose names begin with a lowercase letter, such as `button`, are parts: they are checked within the
  // templates that use them.
  static int checkAll();
};

}  // namespace engine
