/*
 * Turns template files, recipes and scene files into objects with components and filled fields.
 * Builder first makes the tree and notes each field's value as a setting; then it writes the
 * settings and looks up by name the references that no line has set. Template::prototype() keeps
 * one original for a name, builds it anew when its files have changed, and Template::create()
 * copies it. SceneBuilder does the same work for a scene, cut into steps. A mistake in a word or a
 * field is logged with file and line and counted, and the build goes on.
 */
#include "engine/core/Template.h"

#include <set>

#include "engine/core/ComponentClass.h"
#include "engine/core/Content.h"
#include "engine/core/Described.h"
#include "engine/core/Engine.h"
#include "engine/core/Log.h"
#include "engine/core/Recipes.h"
#include "engine/core/Rect.h"
#include "engine/core/Tree.h"

namespace engine {
namespace {
// Grows with each mistake. checkAll() sets it anew and returns the sum.
int s_Mistakes = 0;

void mistake(const std::string& file, int line, const std::string& what) {
  s_Mistakes++;
  logError(file + ":" + std::to_string(line) + ": " + what);
}

struct Source {
  std::string file;
  int64_t changed;
  std::vector<TreeNode> roots;
};

// A file's lines. They are read again when the file has changed; a build that has begun keeps the old ones.
std::shared_ptr<const Source> sourceOf(const std::string& file) {
  static std::map<std::string, std::shared_ptr<const Source>> sources;
  std::shared_ptr<const Source>& known = sources[file];
  int64_t changed = Content::changed(file);
  if (!known || changed != known->changed) {
    auto report = [&](int line, const std::string& what) { mistake(file, line, what); };
    known = std::make_shared<Source>(Source{file, changed, parseTree(Content::read(file).value_or(""), report)});
  }
  return known;
}

// The anchors that words such as "top-left", "fill-bottom" and "center" stand for.
struct Side {
  // An axis that the word doesn't name stays in the middle: "top" gives (0.5, 1), "top-left" gives
  // (0, 1).
  Vector2 min{0.5f, 0.5f}, max{0.5f, 0.5f};
};

// Gives nothing for a word that names no side, so callers also use it as a test.
std::optional<Side> sideNamed(std::string_view word) {
  Side side;
  if (word == "center") return side;
  if (word == "fill") return Side{{0, 0}, {1, 1}};
  bool isFilling = word.starts_with("fill-");
  if (isFilling) word.remove_prefix(5);
  bool hasX = false, hasY = false;
  while (!word.empty()) {
    std::string_view part = word.substr(0, word.find('-'));
    word.remove_prefix(std::min(word.size(), part.size() + 1));
    if (part == "left" || part == "right") {
      // The comparison gives the coordinate: 0 for left, 1 for right.
      side.min.x = side.max.x = part == "right";
      hasX = true;
    } else if (part == "top" || part == "bottom") {
      side.min.y = side.max.y = part == "top";
      hasY = true;
    } else return std::nullopt;
  }
  if (!isFilling) return hasX || hasY ? std::optional(side) : std::nullopt;
  // After "fill-" exactly one axis must be named, and the other is stretched: "fill-bottom" gives
  // min (0, 0) and max (1, 0). "fill-top-left" names both and is refused.
  if (hasX == hasY) return std::nullopt;
  if (hasY) {
    side.min.x = 0;
    side.max.x = 1;
  } else {
    side.min.y = 0;
    side.max.y = 1;
  }
  return side;
}

// Tells a size such as 120x40 from a name: digits, points and minus signs around an x that isn't
// the first character.
bool isSize(std::string_view word) {
  size_t x = word.find('x');
  return x != 0 && x != word.npos && word.find_first_not_of("0123456789.x-") == word.npos;
}

Object* madeTemplate(std::string_view name);

// Builds trees: first all objects and components, then the fields, since these refer to any of them.
class Builder {
 public:
  // A root that has the same name as its file gets the component of that name, if there is one: the root HeroCard of
  // HeroCard.template gets a HeroCard.
  void buildFrom(Object& object, const std::string& file) {
    // If A uses B and B uses A, this ends the recursion. The exception becomes a logged mistake at
    // the word that closes the circle.
    if (std::ranges::find(m_Open, file) != m_Open.end()) throw std::runtime_error(file + " is made of itself");
    m_Open.push_back(file);
    // Takes the file off the list again even when an exception leaves the function.
    struct Close {
      std::vector<std::string>& open;
      ~Close() { open.pop_back(); }
    } close{m_Open};
    const Source& source = use(file);
    if (source.roots.empty()) return;
    // Building the template's root overwrites the object's place. It is put back afterwards, so
    // that a missing reference is reported at the line that uses the template. A prototype's own
    // root had no place before and keeps the one in its template.
    Place own = m_Places[&object];
    const std::string& name = source.roots[0].name;
    if (source.file.ends_with("/" + name + ".template") && ComponentClass::named(name)) component(object, name);
    build(object, source.roots[0], source.file);
    if (own.file) m_Places[&object] = own;
  }

  void buildFrom(Object& object, const Recipe& recipe) { build(object, recipe.node, recipe.file); }

  void fill(const std::vector<Component*>& components) {
    for (Setting& setting : m_Settings) write(setting);
    for (Component* component : components) refer(*component);
  }

  // The files that these objects were made from, with the times of their last changes.
  std::map<std::string, int64_t> files() const {
    std::map<std::string, int64_t> result;
    for (auto& source : m_Sources) result[source->file] = source->changed;
    return result;
  }

 protected:
  // Where an object was last described, for messages. The pointer leads into a Source or a Recipe,
  // which has to outlive the builder's work.
  struct Place {
    const std::string* file = nullptr;
    int line = 0;
  };
  // A value that waits to be written. It points to the field inside the component and to the word
  // inside its source, so neither may go away before fill() or the scene's last step.
  struct Setting {
    Component* component;
    const FieldType* type;
    void* field;
    const TreeNode::Word* word;
    const std::string* file;
  };

  // Holding the source here keeps its words valid even if sourceOf() replaces it meanwhile. The
  // reference survives growth of the vector, which moves only the shared pointers.
  const Source& use(const std::string& file) { return *m_Sources.emplace_back(sourceOf(file)); }

  void build(Object& object, const TreeNode& node, const std::string& file) {
    // The words come first, as one of them may be a template that brings children, which the lines
    // below can then change.
    applyWords(object, node, file);
    for (auto [child, line] : childrenOf(object, node)) build(*child, *line, file);
  }

  void applyWords(Object& object, const TreeNode& node, const std::string& file) {
    m_Places[&object] = {&file, node.line};
    Component* named = nullptr;
    for (const TreeNode::Word& word : node.words) {
      // Caught for each word, so that one bad word doesn't cost the object its others.
      try {
        apply(object, word, named, file);
      } catch (const std::runtime_error& e) {
        mistake(file, word.line, object.name() + ": " + e.what());
      }
    }
  }

  // The first meaning that fits wins: a key with a value, on or off, a size, a side, a template, a
  // component. So a template can't be used by a name that is also a side or a size.
  void apply(Object& object, const TreeNode::Word& word, Component*& named, const std::string& file) {
    const std::string& text = word.value.text;
    if (!word.key.empty()) return set(object, word, named, file);
    if (text == "off" || text == "on") return switchTo(object, text == "on");
    if (isSize(text)) return setSize(object, word.value);
    if (sideNamed(text)) return place(object, text, nullptr);
    // A file's own name is not taken as a template within that file. It goes on to the line below
    // and means the component of that name.
    if (auto other = Content::find(text, ".template"); other && *other != file) return buildFrom(object, *other);
    // Remembered for the keys that follow on this object: they try this component before the
    // others.
    named = &component(object, text);
  }

  // An object with a parent is switched at once. A scene's root must stay inactive until the scene
  // is complete, so only the wish is noted in its Root.
  void switchTo(Object& object, bool on) {
    if (object.parent()) return object.setActive(on);
    for (Template::Root& root : m_Roots)
      if (root.object == &object) root.isOn = on;
  }

  static Component& component(Object& object, const std::string& name) {
    const ComponentClass* type = ComponentClass::named(name);
    if (!type && !ComponentClass::sharing(name).empty()) throw std::runtime_error(ComponentClass::sharing(name));
    if (!type) throw std::runtime_error("there is no component or template called " + name);
    if (!type->make) throw std::runtime_error(name + " is only a base of other components");
    // Naming a component again selects the one that is there instead of adding a second. Only the
    // exact class counts, not one derived from it.
    for (auto& present : object.components())
      if (&present->componentClass() == type) return *present;
    return object.add(*type);
  }

  // A line with the name of an object that came with a template changes that object; other lines make new ones.
  static std::vector<std::pair<Object*, const TreeNode*>> childrenOf(Object& object, const TreeNode& node) {
    std::vector<std::pair<Object*, const TreeNode*>> children;
    // A copy of the list as it was before this loop, so that a line can't match an object that an
    // earlier line has just created.
    std::vector<Object*> present;
    for (auto& child : object.children()) present.push_back(child.get());
    for (const TreeNode& line : node.children) {
      auto known = std::find_if(present.begin(), present.end(),
                                [&](Object* child) { return child && child->name() == line.name; });
      Object& child = known == present.end() ? Object::create(line.name, &object) : **known;
      // Each present object is matched once. If a template brought one Row and there are two lines
      // Row, the first changes it and the second makes a new object.
      if (known != present.end()) *known = nullptr;
      // Whatever lies below an object with a Rect gets one too.
      if (object.rect()) rect(child);
      children.emplace_back(&child, &line);
    }
    return children;
  }

  static Rect& rect(Object& object) { return object.rect() ? *object.rect() : object.add<Rect>(); }

  // Pose words and sides win over fields of the same name. After them comes the component named
  // last, then all components of the object in their order.
  void set(Object& object, const TreeNode::Word& word, Component* named, const std::string& file) {
    const Value& value = word.value;
    if (setPose(object, word.key, value)) return;
    if (sideNamed(word.key)) return place(object, word.key, &value);
    if (named && find(*named, word, file)) return;
    for (auto& component : object.components())
      if (find(*component, word, file)) return;
    // Collects the names of the possible fields for the message, without those of Rect.
    std::string known;
    for (auto& component : object.components())
      for (const ComponentClass* part : component->componentClass().lineage())
        if (part->type != &typeid(Rect)) known += (known.empty() ? "" : ", ") + std::string(part->fields->names);
    throw std::runtime_error("there is no field '" + word.key + "'" + (known.empty() ? "" : " among " + known));
  }

  // Only notes the value, since it may refer to an object that doesn't exist yet. If a field is
  // set twice, both settings are written in order and the later one stays.
  bool find(Component& component, const TreeNode::Word& word, const std::string& file) {
    auto& lineage = component.componentClass().lineage();
    for (auto part = lineage.rbegin(); part != lineage.rend(); ++part) {
      auto names = (*part)->fields->fieldNames();
      for (size_t i = 0; i < names.size(); i++) {
        if (!isFieldNamed(names[i], word.key)) continue;
        void* address = (*part)->fields->addressesIn((*part)->self(component))[i];
        m_Settings.push_back({&component, (*part)->fields->types[i], address, &word, &file});
        // Keeps refer() from looking for an object for this field.
        m_Written.insert(address);
        return true;
      }
    }
    return false;
  }

  // Returns false for a key that isn't about the pose, so that set() goes on looking. A value that
  // can't be read throws, and applyWords() reports it.
  static bool setPose(Object& object, const std::string& key, const Value& value) {
    if (key == "at") {
      Vector3 position;
      read(value, position);
      object.setLocalPosition(position);
    } else if (key == "turn") {
      Quaternion rotation;
      read(value, rotation);
      object.setLocalRotation(rotation);
    } else if (key == "scale") {
      Vector3 scale;
      read(value, scale);
      object.setLocalScale(scale);
    } else if (key == "layer") {
      object.setLayer(int(readInteger(value, 0, 31)));
    } else if (key == "pivot") {
      Vector2 pivot;
      read(value, pivot);
      rect(object).setPivot(pivot);
    } else {
      return false;
    }
    return true;
  }

  static void setSize(Object& object, const Value& value) {
    Vector2 size;
    read(value, size);
    rect(object).setSizeDelta(size);
  }

  // The side must be one that sideNamed() accepts, as the result is used unchecked.
  static void place(Object& object, std::string_view side, const Value* value) {
    auto [min, max] = *sideNamed(side);
    Rect& rect = Builder::rect(object);
    rect.setAnchors(min, max);
    // The pivot lies in the middle of the anchors: "top-left" has it at (0, 1), "fill-bottom" at
    // (0.5, 0).
    rect.setPivot((min + max) / 2);
    // On a stretched axis the size is relative to the parent, so 0 means just as large. The other
    // axis keeps its size: after 300x40, "fill-bottom" leaves 0 and 40. A size that follows the
    // side sets both again.
    rect.setSizeDelta({min.x == max.x ? rect.sizeDelta().x : 0, min.y == max.y ? rect.sizeDelta().y : 0});
    if (value && side == "fill") {
      auto inside = readNumbers(*value, 1, 4);  // left, bottom, right, top
      // Missing numbers take the first one: 8 alone means 8 on each side, while 8 4 means left 8,
      // bottom 4, right 8, top 8. Right and top are negated below, since offsets grow to the right
      // and upwards but the margins go inwards.
      inside.resize(4, inside[0]);
      return rect.setOffsets({inside[0], inside[1]}, {-inside[2], -inside[3]});
    }
    Vector2 at;
    if (value) read(*value, at);
    rect.setAnchoredPosition(at);
  }

  void write(const Setting& setting) {
    if (setting.type->refer || setting.type->element) useTemplates(setting.word->value);
    try {
      readField(*setting.type, setting.word->value, setting.field, setting.component->object());
    } catch (const std::runtime_error& e) {
      mistake(*setting.file, setting.word->line,
              setting.component->object().name() + ": " + setting.word->key + " " + e.what());
    }
  }

  // A template that a field refers to is a source, too: when it changes, the template with that field is built again.
  void useTemplates(const Value& value) {
    // Called for its entry in m_Sources, from which files() makes the list that decides whether a
    // prototype is current.
    if (auto file = Content::find(value.text, ".template"); file && !value.text.empty()) use(*file);
    for (const Value& item : value.items) useTemplates(item);
  }

  // A reference that the template doesn't set refers to the object with the field's name: m_Title to Title.
  void refer(Component& component) {
    for (const ComponentClass* part : component.componentClass().lineage()) {
      auto names = part->fields->fieldNames();
      auto addresses = part->fields->addressesIn(part->self(component));
      for (size_t i = 0; i < names.size(); i++) {
        const FieldType& type = *part->fields->types[i];
        if (m_Written.count(addresses[i])) continue;
        std::string name = objectName(names[i]);
        Place place = m_Places[&component.object()];
        // The name with the class in front, such as HeroCard.Title, is what the makers are asked
        // for if no object fits.
        if (referByName(type, addresses[i], name, part->name() + "." + name, component.object())) {
          // The reference is set nevertheless; the message only says that the choice was not
          // clear.
          if (!type.element && type.refer && nearest(name, component.object()) > 1)
            mistake(*place.file, place.line,
                    part->name() + "." + std::string(names[i]) + " may be any of several objects " + name);
          continue;
        }
        std::string target = shortName(className(*type.target));
        mistake(*place.file, place.line,
                part->name() + "." + std::string(names[i]) + " is none: it needs an object " + name +
                    (target == "Object" ? "" : " with a " + target));
      }
    }
  }

  // Returns whether there is nothing to complain about. That holds for a list even if it stays
  // empty, for a field that is no reference, and for an optional reference without a target.
  static bool referByName(const FieldType& type, void* field, const std::string& name, const std::string& fullName,
                          Object& owner) {
    if (type.element && type.element->refer) {
      referAll(type, field, name, owner);
      if (type.count(field) == 0) referList(type, field, madeTemplates(fullName));
      return true;
    }
    if (!type.refer || referOne(type, field, name, owner)) return true;
    Object* made = madeTemplate(fullName);
    return (made && referField(type, field, *made)) || type.isOptional;
  }

  static std::vector<Object*> madeTemplates(const std::string& name) {  // Steps1, Steps2 and so on
    // Counts up from 1 and ends at the first number that no maker answers, so a gap hides what
    // comes after it.
    std::vector<Object*> all;
    while (Object* made = madeTemplate(name + std::to_string(all.size() + 1))) all.push_back(made);
    return all;
  }

  // Drops a leading m_ and makes the first letter large: m_fade becomes Fade.
  static std::string objectName(std::string_view field) {
    if (field.starts_with("m_")) field.remove_prefix(2);
    std::string name(field);
    name[0] = char(std::toupper(name[0]));
    return name;
  }

  static bool referOne(const FieldType& type, void* field, std::string_view name, Object& owner) {
    // The whole name is tried first, then without its ending: PanelRT looks for PanelRT and then
    // for Panel.
    for (std::string_view ending : {"", "RT", "CG"}) {
      if (!name.ends_with(ending)) continue;
      Object* object = owner.find(name.substr(0, name.size() - ending.size()));
      if (object && referField(type, field, *object)) return true;
    }
    // At last the owner itself may have the wanted component. A field of type Object is excepted,
    // as the owner would fit each of them and no missing object would be noticed.
    return *type.target != typeid(Object) && referField(type, field, owner);
  }

  // Counts the objects of that name on the nearest level below the owner that has any.
  static int nearest(std::string_view name, const Object& owner) {
    std::vector<const Object*> level{&owner};
    int count = 0;
    // Goes down level by level and counts a level to its end, so a deeper object of the same name
    // doesn't make the nearer one ambiguous.
    while (count == 0 && !level.empty()) {
      std::vector<const Object*> next;
      for (const Object* object : level)
        for (auto& child : object->children()) {
          count += child->name() == name;
          next.push_back(child.get());
        }
      level = std::move(next);
    }
    return count;
  }

  static void referAll(const FieldType& type, void* field, std::string_view name, Object& owner) {
    std::vector<Object*> named;
    // A lambda can't call itself by name, so it gets itself as an argument.
    auto visit = [&](auto& self, Object& object) -> void {
      for (auto& child : object.children()) {
        if (child->name() == name) named.push_back(child.get());
        self(self, *child);
      }
    };
    visit(visit, owner);
    std::vector<Object*> below;
    // A single object of that name is taken as the container, and its children are the elements.
    // With several, or if the children give no element, the named objects are the elements
    // themselves.
    if (named.size() == 1)
      for (auto& child : named[0]->children()) below.push_back(child.get());
    referList(type, field, below);
    if (type.count(field) == 0) referList(type, field, named);
  }

  std::vector<std::shared_ptr<const Source>> m_Sources;
  std::vector<std::string> m_Open;  // files that are being read: each is used by the one before
  std::vector<Template::Root> m_Roots;
  std::vector<Setting> m_Settings;
  // Addresses of the fields that a word sets, noted before the values are written.
  std::set<const void*> m_Written;
  std::map<const Object*, Place> m_Places;
};

// ---- Prototypes lie, switched off, below one object that no scene's unloading destroys.

struct Prototypes : Component {
  struct Entry {
    Ref<Object> object;
    std::map<std::string, int64_t> files;  // with the time of their last change
    // Unscaled time of the last look at the files.
    double checked = 0;
    bool isCurrent() const {
      // Also true without any files, as for an object from a maker, which therefore never becomes
      // outdated.
      return std::all_of(files.begin(), files.end(),
                         [](auto& file) { return Content::changed(file.first) == file.second; });
    }
  };
  std::map<std::string, Entry, std::less<>> all;
};
COMPONENT(Prototypes)

Prototypes& prototypes() {
  // Looked up through the current engine at each call and not remembered in a static variable, so
  // that another engine gets prototypes of its own.
  Scenes& scenes = Engine::current().scenes;
  for (auto& root : scenes.kept().roots())
    if (auto* found = root->get<Prototypes>()) return *found;
  Object& object = Object::create("Prototypes");
  // Inactive before anything is put below it, so that the prototypes there aren't active in the
  // hierarchy.
  object.setActive(false);
  scenes.keep(object);
  return object.add<Prototypes>();
}

std::vector<Template::Maker>& makers() {
  // Created at the first call, so addMaker() also works from the initializer of a static variable
  // in another file, whatever the order.
  static std::vector<Template::Maker> all;
  return all;
}

// Asks the makers in the order of their registration and remembers the first object made. A
// failure isn't remembered: the next call asks them all again.
Object* madeTemplate(std::string_view name) {
  Prototypes& known = prototypes();
  if (auto entry = known.all.find(name); entry != known.all.end() && entry->second.object) return entry->second.object;
  for (const Template::Maker& make : makers())
    if (Object* object = make(name, known.object())) {
      known.all[std::string(name)].object = object;
      return object;
    }
  return nullptr;
}

}  // namespace

// Builds a scene in steps: first its roots, then each child of a root with everything below it, and at last the fields
// of all components.
class SceneBuilder : Builder {
 public:
  explicit SceneBuilder(const std::string& file) : m_Source(use(file)) {
    for (const TreeNode& node : m_Source.roots) {
      Object& object = Object::create(node.name);
      object.setActive(false);  // until the whole scene is built
      // Noted before the words are applied, as switchTo() looks for the root in this list.
      m_Roots.push_back({object, true});
      applyWords(object, node, m_Source.file);
      for (auto child : childrenOf(object, node)) m_Pieces.push_back(child);
    }
  }

  // A step ends after so many objects, not after some time, so that scripted runs are the same on every machine.
  float goOn() {
    constexpr uint32_t OBJECTS = 250;
    // The unsigned difference stays right when the counter wraps around. A piece is never divided,
    // so one with many objects can exceed the limit.
    for (uint32_t before = Object::treeChanges(); Object::treeChanges() - before < OBJECTS;)
      if (!step()) return 1;
    // Building counts for the first 0.6 of the progress: 50 of 200 pieces give 0.15.
    if (m_Built < m_Pieces.size()) return 0.6f * float(m_Built) / float(m_Pieces.size());
    // The added 1 stands for the last step and keeps the result below 1 until step() has returned
    // false. With 300 settings and 99 components, 200 filled give 0.6 + 0.4 * 200 / 400 = 0.8.
    return 0.6f + 0.4f * float(m_Filled) / float(m_Settings.size() + m_Components.size() + 1);
  }
  const std::vector<Template::Root>& roots() const { return m_Roots; }

  static Object& described(const Recipe& recipe, Object& parent) {
    Object& object = Object::create(recipe.node.name, &parent);
    object.setActive(false);  // until its fields are filled
    Builder builder;
    builder.buildFrom(object, recipe);
    builder.fill(object.all<Component>());
    object.tellFilled();
    object.setActive(true);
    return object;
  }

 private:
  // Does one piece of work: builds a piece, writes a setting or completes a component's
  // references. When nothing is left it tells the roots that they are filled and returns false. A
  // further call would tell them again, so goOn() must not be called after it has returned 1.
  bool step() {
    if (m_Built < m_Pieces.size()) {
      auto [object, node] = m_Pieces[m_Built++];
      build(*object, *node, m_Source.file);
      return true;
    }
    // Happens once, when all pieces are built, since only then are all components there.
    if (m_Filled == 0)
      for (auto& root : m_Roots)
        for (Component* component : root.object->all<Component>()) m_Components.push_back(component);
    size_t next = m_Filled++;
    if (next < m_Settings.size()) {
      write(m_Settings[next]);
      return true;
    }
    // One counter runs through both lists. With 3 settings and 2 components, 0 to 2 write, 3 and 4
    // refer, and 5 ends the build.
    next -= m_Settings.size();
    if (next < m_Components.size()) {
      refer(*m_Components[next]);
      return true;
    }
    for (auto& root : m_Roots) root.object->tellFilled();
    return false;
  }

  const Source& m_Source;
  std::vector<std::pair<Object*, const TreeNode*>> m_Pieces;
  std::vector<Component*> m_Components;
  size_t m_Built = 0, m_Filled = 0;
};

Template::SceneBuild::SceneBuild(const std::string& file) : m_Builder(std::make_unique<SceneBuilder>(file)) {}
// Defined here because destroying the unique_ptr needs the complete SceneBuilder.
Template::SceneBuild::~SceneBuild() = default;
float Template::SceneBuild::goOn() { return m_Builder->goOn(); }
const std::vector<Template::Root>& Template::SceneBuild::roots() const { return m_Builder->roots(); }

bool Template::addMaker(Maker make) {
  makers().push_back(std::move(make));
  return true;
}

// Searches below the owner, then below each of its parents, and at last in the whole scene.
// Templates and makers come after that, so an object nearby hides a template of the same name.
Object& Template::referred(const Value& from, Object& owner) {
  if (from.kind != Value::Kind::Word) expected("the name of an object", from);
  Object* place = &owner;  // the search begins near the owner: two lists of one window may each have their own Row
  // Stops at the object that holds the prototypes, so that one prototype can't refer to the inside
  // of another. The scene isn't searched then either.
  for (; place && !place->get<Prototypes>(); place = place->parent())
    if (Object* found = place->find(from.text)) return *found;
  if (Object* found = place ? nullptr : owner.scene().find(from.text)) return *found;
  if (Content::find(from.text, ".template")) return *prototype(from.text);
  if (Object* made = madeTemplate(from.text)) return *made;
  throw std::runtime_error("refers to " + from.text + ", but there is no such object or template");
}

Object* Template::prototype(std::string_view name) {
  Prototypes& known = prototypes();
  // Building may ask for other prototypes and so add entries. The reference stays valid, as a map
  // doesn't move its elements.
  Prototypes::Entry& entry = known.all[std::string(name)];
  // Asking for the times of all files is limited to once a second for each name; in between, the
  // known object is taken as current.
  bool isChecked = Time::unscaledNow() - entry.checked < 1;
  if (!isChecked) entry.checked = Time::unscaledNow();
  if (entry.object && (isChecked || entry.isCurrent())) return entry.object;
  auto file = Content::find(name, ".template");
  if (!file) {
    // A file comes before a maker: the makers are asked only if no template has this name.
    if (Object* made = madeTemplate(name)) return made;
    s_Mistakes++;
    logError("there is no template " + std::string(name));
    return nullptr;
  }
  // When the files have changed, the former prototype stays beside the new one, as objects may still refer to it.
  Object& object = Object::create(std::string(name), &known.object());
  entry.object = object;  // set before the build: it may refer to itself
  Builder builder;
  builder.buildFrom(object, *file);
  builder.fill(object.all<Component>());
  object.tellFilled();
  // Includes the templates used within and those that fields refer to, so a change in any of them
  // leads to a new build.
  entry.files = builder.files();
  return &object;
}

Object* Template::create(std::string_view name, Object* parent, Container* container) {
  Object* original = prototype(name);
  return original ? &original->copy(parent, container) : nullptr;
}

Object& createDescribed(const Recipe& recipe, Object& parent) { return SceneBuilder::described(recipe, parent); }

// Does all steps in one call. The roots were made inactive, and isOn in each Root holds the state
// that its words ask for.
std::vector<Template::Root> Template::build(const std::string& file) {
  SceneBuild build(file);
  while (build.goOn() < 1) {
  }
  return build.roots();
}

// Counts names that two templates or components share: one of the two would hide the other.
static int countSharedNames() {
  std::vector<std::string> mistakes = ComponentClass::allSharing();
  std::map<std::string, std::string> templates;
  for (const std::string& file : Content::all("", ".template")) {
    // The key is the name without its folder, so ui/Row.template and shop/Row.template collide.
    auto [other, isNew] = templates.emplace(file.substr(file.rfind('/') + 1), file);
    if (!isNew) mistakes.push_back("two templates have the same name: " + other->second + " " + file);
  }
  for (const std::string& mistake : mistakes) logError(mistake);
  return int(mistakes.size());
}

int Template::checkAll() {
  // Sets the counter and doesn't add to it; the builds below then raise it. A prototype that is
  // already built and current isn't built again and adds nothing.
  s_Mistakes = countSharedNames();
  for (const std::string& file : Content::all("", ".template")) {
    std::string name = file.substr(file.rfind('/') + 1);
    // A small first letter marks a part: row.template is skipped here, Row.template is built.
    bool isPart = std::islower((unsigned char)name[0]);  // checked within the templates that use it
    if (!isPart) prototype(name.substr(0, name.rfind('.')));
  }
  return s_Mistakes;
}

}  // namespace engine
