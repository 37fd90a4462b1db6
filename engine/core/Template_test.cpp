/*
 * Writes small content files into a folder of its own, builds objects and scenes from them, and
 * checks both the result and what was logged. The components declared first give the templates
 * fields to fill: values, references, lists, records and an event. Fixture connects the parts:
 * write() puts a file where Content finds it, its log listener gathers messages in `errors`, and
 * its Engine supplies the scenes and frames. The cases go from single templates, through mistakes
 * and edits, to scenes that load while the frames go on.
 */
#include "engine/core/Template.h"

#include <doctest/doctest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "engine/core/ComponentClass.h"
#include "engine/core/Content.h"
#include "engine/core/Engine.h"
#include "engine/core/Log.h"
#include "engine/core/Rect.h"

using namespace engine;

namespace {
ENUM(Align, uint8_t, Left, Middle)

struct Words : Component {
  std::string text;
  float size = 30;
  Color color;
  Align align = Align::Left;
  FIELDS(text, size, color, align)
};
struct Press : Component {
  std::string act;
  Event<int> pressed;
  void say(std::string what) { act = what; }
  FIELDS(act, pressed)
};
struct Reward {
  std::string kind;
  std::vector<int> amounts;
  Ref<Words> shownBy;
  FIELDS(kind, amounts, shownBy)
};
class OfferBase : public Component {
 public:
  // The base class lists its own field, and OfferDialog lists only what it adds. A mistake names
  // the class that declares the field, so the log says OfferBase.m_Title even for an OfferDialog.
  FIELDS(m_Title)
  Ref<Words> m_Title;
};
class OfferDialog : public OfferBase {
 public:
  FIELDS(m_BuyButton, m_BuyButtonRT, m_Stars, m_Rewards, m_Frame, m_ItemPrefab, m_Badge)
  Ref<Press> m_BuyButton;
  // The templates have no object of this name. The first case expects the Rect of the very object
  // that m_BuyButton refers to.
  Ref<Rect> m_BuyButtonRT;
  std::vector<Ref<Words>> m_Stars;
  std::vector<Reward> m_Rewards;
  Ref<Rect> m_Frame;
  Ref<Words> m_ItemPrefab;
  // May stay empty without a message: the first case has no object Badge and still expects an
  // empty log. An empty m_ItemPrefab, a plain Ref, is logged as a mistake.
  OptionalRef<Words> m_Badge;
  bool framedWhileOff = false;
  // Records the order that components rely on: when onFilled() runs, the references are set but
  // the object is not active yet.
  void onFilled() override { framedWhileOff = bool(m_Frame) && !object().isActive(); }
};
COMPONENT(Words)
COMPONENT(Press)
OPERATION(Press, say)
COMPONENT(OfferBase)
COMPONENT(OfferDialog)

// A content folder of its own, and the errors that were logged.
struct Fixture {
  // The process id keeps test programs that run at the same time out of each other's folders.
  std::filesystem::path folder = std::filesystem::temp_directory_path() / ("content" + std::to_string(getpid()));
  std::string errors;
  // Declared after `errors`, to which it appends, because members are initialized in the order of
  // their declaration. It ignores the level, so CHECK(errors == "") fails on whatever message
  // reaches it.
  int listener =
      addLogListener([this](std::string_view text, std::string_view, LogLevel) { errors += std::string(text) + "\n"; });
  Engine engine;

  Fixture() {
    std::filesystem::create_directories(folder / "windows");
    Content::setFolder(folder);
    printLog(false);
  }
  // Runs before the members are destroyed, so the listener is gone before `errors` is, and what
  // the engine logs while it ends is not gathered.
  ~Fixture() {
    printLog(true);
    removeLogListener(listener);
    Content::setFolder("content");
    std::filesystem::remove_all(folder);
  }
  void write(const std::string& name, const std::string& text) {
    std::ofstream(folder / "windows" / name) << text;
    Content::setFolder(folder);  // makes Content look for new files at once
    // Gives every write a time one second after the last, 1000001 for the first. Two quick writes
    // of one file could otherwise carry the same time, and the edit would not show.
    std::filesystem::last_write_time(folder / "windows" / name,
                                     std::filesystem::file_time_type(std::chrono::seconds(++m_Time)));
  }
  bool hasError(std::string_view part) { return errors.find(part) != errors.npos; }
  int m_Time = 1'000'000;
};
}  // namespace

TEST_CASE_FIXTURE(Fixture, "a template's fields take their objects by name") {
  write("title.template", "Title Words size=42 align=Middle color=rose\n");
  write("Palette.colors", "rose #f00\n");
  write("button.template", "Press Press act=none 200x80\n  Text Words \"Press\"\n");
  write("Item.template", "Item Words \"one item\"\n");
  // The list of rewards goes on over the next lines because they are indented deeper than
  // OfferDialog, which stands at 0. The plus sign within the line has no effect.
  write("OfferDialog.template", R"(
# An offer.
OfferDialog 900x1100 ItemPrefab=Item + rewards=[
    {kind=gold amounts=[5 10] shownBy=Title}
    {kind=gem} ]
  Title title "Three hats" top=0,-60   # the style's size stays
  Stars
    Star*2 Words
    Last   Words off
  BuyButton button bottom=0,100
    Text "Buy"
    Price Words size=20
)");
  auto* offer = Template::create<OfferDialog>(nullptr);
  REQUIRE(offer);
  CHECK(errors == "");
  CHECK(offer->m_Title->text == "Three hats");
  // The size comes from title.template, while the text comes from the line that uses it: a line
  // changes only what it mentions.
  CHECK(offer->m_Title->size == 42);
  CHECK(offer->m_Title->align == Align::Middle);
  CHECK(offer->m_Title->color == Color{1, 0, 0});
  CHECK(&offer->m_Title->object().scene() == &engine.scenes.active());
  CHECK(offer->m_BuyButton->object().find("Text")->get<Words>()->text == "Buy");
  // The line Text "Buy" changes the Text that button.template already has, and Price is added to
  // it, which makes two children and not three.
  CHECK(offer->m_BuyButton->object().children().size() == 2);
  CHECK(&offer->m_BuyButtonRT->object() == &offer->m_BuyButton->object());
  CHECK(offer->m_BuyButtonRT->size() == Vector2{200, 80});
  // Star*2 gives two elements and Last the third. An object that is switched off still counts.
  REQUIRE(offer->m_Stars.size() == 3);
  CHECK_FALSE(offer->m_Stars[2]->object().isActive());
  REQUIRE(offer->m_Rewards.size() == 2);
  CHECK(offer->m_Rewards[0].amounts == std::vector{5, 10});
  // The record names Title before the line that describes it, so names have to be looked up when
  // the whole template stands.
  CHECK(offer->m_Rewards[0].shownBy == offer->m_Title);
  CHECK(offer->m_Frame == offer->object().rect());  // as no object is called Frame, this is the Rect of its own object
  CHECK(offer->framedWhileOff);
  CHECK_FALSE(offer->m_Badge);

  // The field refers to the prototype of Item.template, which is never active. Only the copy is
  // switched on.
  Object& item = offer->m_ItemPrefab->object().copy(&offer->object());
  CHECK(item.isActive());
  CHECK_FALSE(offer->m_ItemPrefab->object().isActive());

  write("word.template", "Words\n");  // here, Words is the object's name, not a component
  CHECK(Template::create("word", nullptr)->components().empty());
}

TEST_CASE_FIXTURE(Fixture, "of several objects with a name, a line means the nearest") {
  write("Page.template", R"(
Page
  Left
    Offer OfferBase title=Text
    Text  Words "left"
  Right
    Deeper
      Offer OfferBase title=Text
    Text  Words "right"
)");
  const Object& page = *Template::create("Page", nullptr);
  CHECK(errors == "");
  // On the left, Text is a sibling of Offer. On the right, Deeper has no Text, so the search must
  // go one level up and take the one below Right, not the one below Left.
  for (const std::string side : {"Left", "Right"})
    CHECK(page.find(side)->find("Offer")->get<OfferBase>()->m_Title->object().parent() == page.find(side));
}

TEST_CASE_FIXTURE(Fixture, "mistakes are named with file and line, and the rest is used") {
  write("OfferDialog.template", R"(OfferDialog
  Title Words colour=#fff size=big "Hello
  Stars Wrods size=12
  BuyButton Press act={kind=[1 2
  Frame 10x10
    Inside Words "kept"
    Leave  Press pressed=[leave Frame.say say(bye)]
    Stay   Press pressed=say
  Title Words
)");
  auto* offer = Template::create<OfferDialog>(nullptr);
  REQUIRE(offer);
  // A value that can't be read leaves the field at its default, here 30.
  CHECK(offer->m_Title->size == 30);
  // Frame comes right after the line with the open bracket, so this also shows that the bracket
  // swallowed nothing below it.
  CHECK(offer->object().find("Frame/Inside")->get<Words>()->text == "kept");
  for (const char* expected :
       {"OfferDialog.template:2: Title: there is no field 'colour' among text, size, color, align",
        "OfferDialog.template:2: Title: size expects a number, not 'big'",
        "OfferDialog.template:2: a text has no closing quote",
        "OfferDialog.template:3: Stars: there is no component or template called Wrods",
        "OfferDialog.template:7: Leave: pressed refers to leave, but there is no such operation",
        "OfferDialog.template:8: Stay: pressed expects a value for say, as in say(5)",
        "OfferDialog.template:4: a bracket is open: ']' is missing",
        "OfferDialog.template:1: OfferBase.m_Title may be any of several objects Title",
        "OfferDialog.template:1: OfferDialog.m_ItemPrefab is none: it needs an object ItemPrefab with a Words"}) {
    CAPTURE(expected);
    CHECK_MESSAGE(hasError(expected), errors);
  }
  // Each of the two templates contains the other. Building has to stop at the repetition and still
  // go on to Yolk, which comes after it.
  write("hen.template", "Hen\n  Inside egg\n");
  write("egg.template", "Egg\n  Inside hen\n  Yolk Words\n");
  CHECK(Template::create("egg", nullptr)->find("Yolk"));
  CHECK(hasError("is made of itself"));
  CHECK(Template::create("Nowhere", nullptr) == nullptr);
  CHECK(hasError("there is no template Nowhere"));
}

namespace {
namespace here {
// Differs from the other Twin only in its namespace. Components go by their short names in
// templates, so the two collide.
struct Twin : Component {
  FIELDS()
};
}  // namespace here
namespace there {
struct Twin : Component {
  FIELDS()
};
}  // namespace there
COMPONENT(here::Twin)
COMPONENT(there::Twin)
}  // namespace

TEST_CASE_FIXTURE(Fixture, "templates and components of one name are refused") {
  write("Shop.template", "Shop\n");
  // Must come before the write, as an ofstream creates no folders.
  std::filesystem::create_directories(folder / "windows/old");
  write("old/Shop.template", "Shop\n");
  // One mistake for the two Shop templates and one for the two Twin components.
  CHECK(Template::checkAll() == 2);
  CHECK(hasError("two templates have the same name"));
  CHECK(hasError("Twin is several components"));
}

TEST_CASE_FIXTURE(Fixture, "an edited template shows when it is used again, also inside others") {
  write("label.template", "Label Words \"old\"\n");
  write("Card.template", "Card\n  Name label\n");
  auto text = [&] { return Template::create("Card", nullptr)->find("Name")->get<Words>()->text; };
  CHECK(text() == "old");
  // Only the inner file changes. Card.template keeps its time, yet a new Card must show the new
  // text.
  write("label.template", "Label Words \"new\"\n");
  engine.step(2);
  CHECK(text() == "new");
}

TEST_CASE_FIXTURE(Fixture, "a large scene is built over several frames, and nobody sees it before it stands") {
  write("Row.template", "Row\n  Cell*40 Words \"x\"\n");
  write("Hall.scene",
        "Left\n  Row*20 Row\nRight 9x9 OfferDialog ItemPrefab=Title\n  Title Words\n  BuyButton Press 9x9\n  Row*20 "
        "Row\n");
  std::vector<float> parts;
  Task<Ref<Scene>> hall = engine.scenes.load("Hall", Scenes::Load::Alone, [&](float part) {
    parts.push_back(part);
    // Holds for the last report too, the one with 1: the scene becomes active only after it.
    CHECK(engine.scenes.active().name() == "Empty");
  });
  // The limit of 100 frames turns a load that never ends into a failure at REQUIRE instead of a
  // test that hangs.
  for (int i = 0; i < 100 && !hall.isDone(); i++) {
    CHECK_FALSE(engine.scenes.find("Hall"));
    CHECK(Object::create("New").scene().name() == "Empty");
    engine.step(0.1);
  }
  REQUIRE(hall.isDone());
  CHECK(errors == "");
  CHECK(parts.size() > 3);
  CHECK(std::is_sorted(parts.begin(), parts.end()));
  CHECK(parts.back() == 1);
  // Each side has 20 rows of 40 cells, 2 * 20 * 40 = 1600, and the Title on the right is one more.
  CHECK(engine.scenes.active().all<Words>(Search::ActiveOnly).size() == 1601);
  (void)engine.scenes.load("Hall", Scenes::Load::Beside);
  for (int i = 0; i < 2; i++) engine.step(0.1);  // the engine ends while the scene is half built: nothing may break
}

TEST_CASE_FIXTURE(Fixture, "a scene is there in the next frame, its objects filled before their first hook") {
  write("Menu.scene",
        "Window OfferDialog fill ItemPrefab=Note\n  Title Words\n  BuyButton Press 10x10\nNote Words off \"a\"\n");
  std::string order;
  // Would write "active " if the window were switched on before `filled` is called. The exact
  // comparison below also shows that it is called once.
  engine.scenes.filled.add(
      [&](Scene& scene) { order += scene.roots()[0]->isActive() ? "active " : "filled " + scene.name(); });
  Task<Ref<Scene>> menu = engine.scenes.load("Menu", Scenes::Load::Alone);
  // load() only starts the work; the scene appears with the next step.
  CHECK_FALSE(engine.scenes.find("Menu"));
  engine.step(0.1);
  REQUIRE(menu.isDone());
  Scene* scene = engine.scenes.find("Menu");
  REQUIRE(scene);
  CHECK(errors == "");
  CHECK(order == "filled Menu");
  CHECK(scene->roots()[0]->isActive());
  CHECK_FALSE(scene->roots()[1]->isActive());
  // Note is another top-level object of the scene, so a name also reaches beyond the object that
  // uses it.
  CHECK(scene->roots()[0]->get<OfferDialog>()->m_ItemPrefab->text == "a");

  // Music is created while Menu is the active scene. Without keep() it would go when Menu is
  // unloaded.
  Object& kept = Object::create("Music");
  engine.scenes.keep(kept);
  Ref<Object> window = scene->roots()[0].get();
  (void)engine.scenes.load("Nowhere", Scenes::Load::Alone);
  engine.step(0.1);
  CHECK(hasError("there is no scene Nowhere"));
  // A load that fails must not take away the scene that is there, even with Alone.
  CHECK(window);
  engine.scenes.unload(*scene);
  CHECK_FALSE(window);
  CHECK(kept.isActive());
}
