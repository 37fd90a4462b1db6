// Windows as a game has them: templates in a menu, opened by fingers, by events and by each other.
#include <doctest/doctest.h>

#include "engine/core/ScriptedRun.h"
#include "framework/basics/HeardLog.h"
#include "framework/basics/TestFolder.h"
#include "framework/gui/GuiPool.h"
#include "framework/gui/TextWithLink.h"
#include "framework/gui/WindowKit.h"
#include "framework/modules/Project.h"
#include "framework/modules/SceneLoader.h"

namespace QV::Gui {
namespace {
std::string s_Heard;
// Empties the log as it reads it, so a check sees only what was added since the last call.
std::string heard() { return std::exchange(s_Heard, ""); }

struct CratesFound {
  int count;
};
struct CratesChanged {
  int count;
};

// Writes a word to s_Heard at each step of its life, so that the cases can check which steps ran
// and in what order.
struct CrateDialog : GUIDialog {
  void ShowFor(const CratesFound& found) {
    // Must be stored before ShowDialog(), because Initialize() reads it to write the label.
    crates = found.count;
    ShowDialog();
  }
  void FirstInitialize() override { s_Heard += "first "; }
  void Initialize() override {
    s_Heard += "fill ";
    m_Count->setText(translated("ID_XCrates", crates));
  }
  void ConnectEvents() override {
    s_Heard += "hear ";
    // The event runs Initialize() again while the dialog is open. It doesn't connect the events
    // anew: the first case hears "fill " alone.
    refreshOn<CratesChanged>();
  }
  void DisconnectEvents() override { s_Heard += "end "; }
  // Nobody awaits the task. It goes on by itself and logs the answer once the question is closed.
  void makeSure() { (void)hearAnswer(); }
  Task<> hearAnswer() {
    bool isSure = co_await ask("Sure?", "They are heavy.", "Carry");
    s_Heard += isSure ? "yes " : "no ";
  }
  Task<> send() {
    s_Heard += "send ";
    // Lives in the coroutine until the exception unwinds it a second later. The windows can be
    // pressed again then, although send() failed.
    auto wait = Wait();
    co_await unscaledSeconds(1);
    throw std::runtime_error("the server is gone");
  }
  int crates = 0;
  Ref<Label> m_Count;
  FIELDS(m_Count)
};
// OPERATION lets a template name the method in clicked=, and OPENED_BY makes a published
// CratesFound reach ShowFor().
COMPONENT(CrateDialog)
OPERATION(CrateDialog, makeSure)
OPERATION(CrateDialog, send)
OPENED_BY(CrateDialog, CratesFound)

struct FirstTab : GUITab {
  // A slash marks the tab that is left, so the log shows which of two tabs changes first.
  void ConnectEvents() override { s_Heard += "first "; }
  void DisconnectEvents() override { s_Heard += "/first "; }
};
struct SecondTab : GUITab {
  void ConnectEvents() override { s_Heard += "second "; }
  void DisconnectEvents() override { s_Heard += "/second "; }
};
COMPONENT(FirstTab)
COMPONENT(SecondTab)

struct Game {
  // Members are built in this order and destroyed in reverse. The run refers to the engine and
  // must follow it; the log and the folder outlive both.
  HeardLog log;
  TestFolder folder;
  Engine engine;
  ScriptedRun run{engine};
  GUIModule* gui = nullptr;

  Game() {
    // TestFolder has made a short list of typefaces. The game's own list is copied with content/engine.
    std::filesystem::remove(folder.path / "Typefaces.fonts");
    // These paths are relative, so the tests must be run from the folder that holds content.
    std::filesystem::copy("content/engine", folder.path / "engine", std::filesystem::copy_options::recursive);
    std::filesystem::copy("content/framework/gui", folder.path / "gui", std::filesystem::copy_options::recursive);
    folder.write("Project.template",
                 "Project off + CoreManager + ModuleManager\n  Modules\n    Store PersistenceModule\n"
                 "    Languages LocalizationModule\n    Windows GUIModule\n");
    folder.write("Definitions/Language/Languages.json", R"({"languages": [
        {"name": "en", "textFile": "English", "regions": ["en-us"]}, {"name": "fr", "textFile": "French", "regions": []}]})");
    folder.write("Definitions/Language/Critical Localization.json", R"({"ID_Ok": {"en": "Ok"}})");
    folder.write("English.txt", "ID_Crates = Crates\nID_XCrates = {0} crates\nID_Yes = Yes\nID_No = No");
    folder.write("French.txt", "ID_Crates = Caisses\nID_XCrates = {0} caisses\nID_Yes = Oui\nID_No = Non");
    folder.write("Windows.scene",
                 "Windows Canvas + Scene + SceneInstaller\n  Menu fill GUIMenu\nSystem Canvas order=100\n  Menu fill "
                 "GUIMenu isSystem=yes\n");
    // The names after clicked= are those registered with OPERATION above. Change them together.
    folder.write("CrateDialog.template", R"(
CrateDialog dialog
  Window
    Title "ID_Crates"
    Count body
    Ask   button "ID_Yes" top=0,-300 clicked=makeSure
    Send  button "ID_Yes" top=0,-500 clicked=send
)");
    for (auto* name : {"A", "B", "C"})
      folder.write(std::string(name) + "Dialog.template", std::string(name) + " dialog GUIDialog\n");
    folder.write("FullDialog.template", "Full dialog GUIDialog\n  Window fill=30,40,30,90\n");
    // Its long way in keeps this dialog in the middle of opening while the cases about questions
    // and hanging dialogs act on it.
    folder.write("SlowDialog.template", "Slow dialog GUIDialog + GUIAnimatorFade inTime=9\n");
    // Writes LongScreen and LongDialog, whose page of 5000 is far taller than its view of 800, so
    // there is something to scroll. The kind is compared as a std::string because == on two char
    // pointers would compare addresses.
    for (auto* kind : {"Screen", "Dialog"})
      folder.write("Long" + std::string(kind) + ".template",
                   "Long " + std::string(kind == std::string("Screen") ? "screen" : "dialog") + " GUI" + kind +
                       "\n  View ScrollView content=Page 800x800\n    Page fill-top=0,0 0x5000\n");
    // Purse is listed first, but its widgetOrder is 2 and that of Ways is 1, so order() gives Ways
    // before Purse.
    folder.write("HomeScreen.template", "HomeScreen screen GUIScreen widgets=[Purse Ways]\n");
    folder.write("ShopScreen.template", "ShopScreen screen GUIScreen widgets=[Purse]\n");
    folder.write("Purse.template", "Purse 100x100 GUIWidget widgetOrder=2\n");
    folder.write("Ways.template", "Ways 100x100 GUIWidget widgetOrder=1\n");
    folder.write("TabsDialog.template", R"(
TabsDialog dialog GUIDialog + GUITabs
  Window
    TabButtons Row top=0,-150 880x90
      One page-tab "1"
      Two page-tab "2"
    Tabs fill
      One fill FirstTab
      Two fill SecondTab
)");
    // The cases rely on this size for the points they tap, such as 30,30 beside a window.
    Screen::get().resize(1080, 1920);
    engine::Container& project = Project::start().container();
    gui = &project.get<GUIModule>();
    run.wait(0.1);
    project.get<SceneLoader>().LoadScenes({"Windows"});
    run.wait(0.1);
    // The log is static and outlives a case. This drops what the last case left as well as what
    // was written during the start.
    heard();
  }
  template <class T> void publish(const T& event) {
    Project::current().container().get<EventAggregator>().Publish(event);
  }
  std::string problems() const {
    std::string all;
    for (auto& problem : log.problems) all += problem + "\n";
    return all;
  }
  GUIDialog* dialog(std::string_view name) { return dynamic_cast<GUIDialog*>(gui->menu()->Get(name)); }
  std::string shown() const {  // dialogs from the lowest up; brackets mark those that aren't drawn
    std::string names;
    for (auto& dialog : gui->visibleDialogs) {
      // One letter stands for a dialog, so CrateDialog and CDialog both read as C. Don't show both
      // in a case that checks shown().
      std::string name = dialog->object().name().substr(0, 1);
      names += dialog->isRendering() ? name : "(" + name + ")";
    }
    return names;
  }
  std::string textOf(std::string_view path) { return engine.scenes.find("Windows")->find(path)->get<Label>()->text(); }
  std::string order() const {
    std::string names;
    for (auto& child : gui->menu()->object().children())
      if (child->isActive()) names += child->name() + " ";
    return names;
  }
};
}  // namespace

TEST_CASE_FIXTURE(Game, "a window is filled each time it is seen, hears only meanwhile, and leaves no text behind") {
  publish(CratesFound{3});
  // Checked without a wait: the dialog is filled and connected within the call that publishes the
  // event.
  CHECK(heard() == "first fill hear ");
  CHECK(textOf("CrateDialog/Title") == "Crates");
  CHECK(textOf("Count") == "3 crates");
  run.wait(0.3);
  // Its count of 0 isn't read. Refreshing only calls Initialize(), which shows the stored crates
  // again.
  publish(CratesChanged{});
  CHECK(heard() == "fill ");

  run.tap("CrateDialog/Close");
  run.wait(0.3);
  CHECK(heard() == "end ");
  CHECK(shown() == "");
  CHECK(textOf("Count") == "");
  publish(CratesChanged{});
  CHECK(heard() == "");

  publish(CratesFound{5});
  // There is no "first " this time: the dialog was kept when it closed, and FirstInitialize() runs
  // once for it.
  CHECK(heard() == "fill hear ");
  CHECK(textOf("CrateDialog/Title") == "Crates");
  CHECK(textOf("Count") == "5 crates");
  auto& languages = Project::current().container().get<LocalizationModule>();
  // The dialog stays open. Both the title, whose id stands in the template, and the text that
  // Initialize() sets must follow the new language.
  languages.ChangeLanguage("fr");
  run.wait(0.3);
  CHECK(textOf("CrateDialog/Title") == "Caisses");
  CHECK(textOf("Count") == "5 caisses");
  CHECK(problems() == "");
}

TEST_CASE_FIXTURE(Game, "dialogs that are asked for while others come and go all have their turn") {
  GUIDialog *a = dialog("ADialog"), *b = dialog("BDialog"), *c = dialog("CDialog");
  for (auto* dialog : {a, b, c}) dialog->ShowDialog();
  // A takes its place at once, while B and C wait for their turn.
  CHECK(shown() == "A");
  run.wait(1);
  // With two dialogs above it, A stays in the list but is no longer drawn. Further down, with B
  // alone above it, it is drawn again.
  CHECK(shown() == "(A)BC");
  CHECK_FALSE(a->get<Canvas>()->enabled());
  gui->SwitchDialog(a, b);  // does nothing: A is open already, below B and C
  run.wait(0.5);
  CHECK(shown() == "(A)BC");
  run.key(Key::Back);
  run.wait(0.5);
  CHECK(shown() == "AB");

  b->HideDialog();
  c->ShowDialog();
  c->HideDialog();  // C is hidden before it was its turn to be shown
  run.wait(1);
  CHECK(shown() == "A");
  b->ShowDialog();
  c->ShowDialog();
  run.wait(1);
  // Destroyed while it is shown, without being hidden first. The list of visible dialogs must let
  // go of it by itself.
  c->object().destroy();
  run.wait(0.1);
  CHECK(shown() == "AB");
  gui->HideAllDialogs();
  run.wait(0.5);
  CHECK(shown() == "");
  a->ShowDialog();
  b->ShowDialog();
  gui->HideAllDialogs();  // also hides B, which isn't shown yet
  run.wait(1);
  CHECK(shown() == "");
  CHECK(problems() == "");
}

TEST_CASE_FIXTURE(Game, "a dialog that went while others lay over it is seen when it opens again") {
  GUIDialog *a = dialog("ADialog"), *c = dialog("CDialog");
  for (auto* each : {a, dialog("BDialog"), c}) {
    each->ShowDialog();
    run.wait(1);
  }
  // Hiding C uncovers A, and showing C covers it again. So A isn't drawn when HideAllDialogs()
  // closes it, which is the state that this case is about.
  c->HideDialog();
  run.wait(1);
  c->ShowDialog();
  run.wait(1);
  gui->HideAllDialogs();
  run.wait(1);
  a->ShowDialog();
  run.wait(1);
  CHECK(shown() == "A");
  // An alpha left below 1 by an interrupted fade would make the dialog dim or invisible although
  // it is open.
  for (const auto* group : a->object().all<Group>()) CHECK(group->alpha() == 1);
}

TEST_CASE_FIXTURE(Game, "a window begins at its top, but whoever is led back finds it as he left it") {
  auto* screen = dynamic_cast<GUIScreen*>(gui->menu()->Get("LongScreen"));
  GUIDialog* over = dialog("LongDialog");
  // Scrolls to the middle. The top is at 1, as the checks below show.
  const auto scroll = [&](const GUIWindow& window) {
    window.object().find("View")->get<ScrollView>()->setPosition({0, 0.5f});
  };
  const auto place = [&](const GUIWindow& window) {
    // The window must have finished opening before its position says anything.
    run.wait(1);
    return window.object().find("View")->get<ScrollView>()->position().y;
  };
  screen->ShowScreen();
  over->ShowDialog();
  run.wait(1);
  scroll(*screen);
  scroll(*over);
  over->ShowDialog();  // it's shown already
  CHECK(place(*over) == doctest::Approx(0.5f));
  over->HideDialog();
  gui->menu()->open("HomeScreen");
  run.wait(1);
  over->ShowDialog();
  CHECK(place(*over) == 1);
  // Going through the module leads back to a screen and keeps its place. Compare
  // screen->ShowScreen() below, which begins at the top.
  gui->ShowScreen(screen);
  CHECK(place(*screen) == doctest::Approx(0.5f));
  gui->menu()->open("HomeScreen");
  run.wait(1);
  screen->ShowScreen();
  CHECK(place(*screen) == 1);
}

TEST_CASE_FIXTURE(Game, "a dialog that fills a phone stays as wide as one while the window is drawn wider") {
  dialog("FullDialog")->ShowDialog();
  run.wait(1);
  const Rect& window = *dialog("FullDialog")->object().find("Window")->rect();
  for (int width : {1080, 3000, 1920, 1080}) {
    Screen::get().resize(width, 1920);
    // The margins are taken from a phone 1080 wide: 1080 - 30 - 30 = 1020 and 1920 - 40 - 90 =
    // 1790, whatever the real width.
    CHECK(window.size() == Vector2{1020, 1790});
    // The window stays centred. Its left edge is at 540 - 510 = 30 on the phone, and at 1500 - 510
    // = 990 when 3000 is drawn.
    CHECK(window.worldCorners()[0].x == doctest::Approx(float(width) / 2 - 510));
  }
  Screen::get().resize(3000, 1920);
  // At this width x = 100 lies far to the left of the window's edge at 990, so the tap is beside
  // it and closes it.
  run.tap(Vector2{100, 960});
  run.wait(0.5);
  CHECK(shown() == "");
}

TEST_CASE_FIXTURE(Game, "a question always gets its answer") {
  dialog("CrateDialog")->ShowDialog();
  run.wait(0.3);
  struct Row {
    const char *action, *answer;
  };
  const Vector2 BESIDE{30, 30};  // a place beside the window
  for (auto& row : {Row{"Confirm", "yes "}, Row{"Cancel", "no "}, Row{"GenericDialog/Close", "no "}, Row{"back", "no "},
                    Row{"beside", "no "}, Row{"hide all", "no "}, Row{"another", "no "}}) {
    CAPTURE(row.action);
    // Needed in each round, because "hide all" closes this dialog along with the question.
    dialog("CrateDialog")->ShowDialog();
    run.wait(0.5);
    heard();
    run.tap("CrateDialog/Ask");
    run.run("step 0.7");  // on a slow phone, building the window takes this long
    run.tap(BESIDE);      // CloseBeside ignores a press so soon after the question has appeared
    run.wait(0.75);
    // Neither the slow step nor the early tap may have answered the question.
    CHECK(heard() == "");
    CHECK(textOf("GenericDialog/Confirm") == "Carry");
    std::string_view action = row.action;
    // These actions aren't paths of buttons and are carried out here; other names are tapped as
    // paths. With "another", a new question takes the place of the open one, which must then be
    // answered with no.
    if (action == "back") run.key(Key::Back);
    else if (action == "beside") run.tap(BESIDE);
    else if (action == "hide all") gui->HideAllDialogs();
    else if (action == "another") publish(GenericDialogData::CreateDialog("New", "", "ID_Ok", nullptr, true));
    else run.tap(action);
    // The answer must come without a wait. What the windows log afterwards, while they close or
    // open, is dropped before the next question is asked.
    CHECK(heard() == row.answer);
    run.wait(0.5);
  }
  // "another" is the last row, so its question is still open here.
  CHECK(textOf("GenericDialog/Title") == "New");
  run.key(Key::Back);
  run.tap(BESIDE);
  run.wait(0.5);
  CHECK(textOf("GenericDialog/Title") == "New");  // it has no close button, so it stays
  run.tap("GenericDialog/Main");
  run.wait(0.5);
  CHECK(shown() == "C");
}

TEST_CASE_FIXTURE(Game, "a question that comes by itself takes no tap before it is seen, and then the first one") {
  auto question = GenericDialogData::CreateConfirmCancelDialog("Return?", "", nullptr, nullptr);
  question.isUnasked = true;
  std::string answer;
  question.answered = [&](bool isConfirmed) { answer = isConfirmed ? "yes" : "no"; };
  publish(question);
  run.wait(0.5);
  // Kept as a point, so that the rows below can tap there before the button is on the screen.
  const Vector2 yes = engine.scenes.find("Windows")->find("Confirm")->position().xy(), beside{30, 30};
  run.tap(beside);
  run.wait(1);
  // Taps beside an unasked question don't answer it. If one did, the answer would be no, and
  // Confirm would come too late.
  run.tap(beside);
  run.tap("Confirm");
  CHECK(answer == "yes");
  run.wait(0.5);

  struct Row {
    double picture, firstPicture;  // seconds
    double begin, apart;           // taps, in seconds; begin: from the end of the first picture
    double least, most;            // after how many seconds a tap answers
    std::string who;
  };
  constexpr double FAST = 1 / 60.0, SLOW = 0.2;
  // In the third row, for example, a tap at -0.1 comes before the question can be seen and is
  // ignored. The next one, at -0.1 + 0.8 = 0.7, answers, which lies between 0.6 and 0.8. Whoever
  // taps on and on is held off for about 3 seconds instead.
  for (const Row& row :
       {Row{FAST, FAST, -1, 0.2, 3, 3.3, "taps on and on"}, Row{FAST, FAST, 0.1, 0.1, 3, 3.3, "taps at once"},
        Row{FAST, FAST, -0.1, 0.8, 0.6, 0.8, "had tapped once"}, Row{FAST, FAST, 0.45, 0.1, 0.4, 0.5, "has seen it"},
        Row{FAST, 1, -1.2, 0.2, 3, 3.3, "taps on and on"}, Row{FAST, 1, -0.5, 1, 0.4, 0.6, "had tapped once"},
        Row{SLOW, SLOW, -1, 0.2, 3, 3.5, "taps on and on"}, Row{SLOW, SLOW, -0.2, 0.8, 0.5, 1.1, "had tapped once"},
        Row{SLOW, SLOW, -1, 0.15, 3, 3.8, "taps on and on"}, Row{SLOW, 1, 0.5, 0.2, 0.4, 1.1, "has seen it"}}) {
    CAPTURE(row.who);
    CAPTURE(row.picture);
    CAPTURE(row.firstPicture);
    answer = "";
    // Counts seconds from the end of the first picture. It begins at -2, so that taps can come
    // before the question does.
    double now = -2, next = row.begin;
    const auto step = [&](double seconds) {
      // Sends the taps that are due before the engine steps. With pictures of 0.2 seconds and taps
      // 0.15 apart, one picture can get two of them.
      for (; next <= now; next += row.apart)
        for (auto phase : {TouchPhase::Began, TouchPhase::Ended}) Input::touch(0, phase, yes);
      engine.step(seconds);
      now += seconds;
    };
    while (now < -row.firstPicture - row.picture) step(row.picture);
    publish(question);
    step(row.picture);  // draws the first picture
    // The loop above may stop up to one picture late. Setting the clock makes the next step end at
    // exactly 0, from which the rows count.
    now = -row.firstPicture;
    step(row.firstPicture);
    while (answer.empty() && now < 5) step(row.picture);
    // The loop gives up after 5 seconds, so a question that takes no tap fails here instead of
    // running forever.
    CHECK(answer == "yes");
    CHECK(now >= row.least);
    CHECK(now <= row.most);
    run.wait(1);
  }
  answer = "";
  const auto tapBeside = [&](int times) {
    for (int i = 0; i < times; i++) {
      run.tap(beside);
      run.wait(0.17);
    }
  };
  tapBeside(3);
  publish(question);
  // Takes about 0.8 seconds, far less than the 3 that steady taps on the button itself needed.
  // Taps in one place therefore mustn't hold off a tap in another.
  tapBeside(4);
  run.tap(yes);  // one thumb still taps where it did before, and the other one answers
  CHECK(answer == "yes");
  run.wait(0.5);
  // Leaves only what the unloading itself reports for the last check.
  log.problems.clear();
  publish(question);
  run.wait(0.1);
  engine.scenes.unload(*engine.scenes.find("Windows"));  // while the question still waits
  run.wait(1);
  CHECK(problems() == "");
}

TEST_CASE_FIXTURE(Game,
                  "whoever taps on as he did before a window came doesn't close it, and taps beside two close both") {
  const Vector2 BESIDE{30, 30};
  const auto tapFor = [&](double seconds) {
    // One round counts as 0.2 seconds: a wait of 0.17 and the rest for the tap. tapFor(0.6) thus
    // taps about three times.
    for (double left = seconds; left > 0; left -= 0.2) {
      run.tap(BESIDE);
      run.wait(0.17);
    }
  };
  tapFor(0.6);
  dialog("CrateDialog")->ShowDialog();
  // Goes on in the rhythm begun before the dialog, so these taps belong to what the player did
  // earlier.
  tapFor(2);
  CHECK(shown() == "C");
  dynamic_cast<CrateDialog&>(*dialog("CrateDialog")).makeSure();
  // The pause ends the series. The taps that follow count as new ones: they close the question
  // first and then the dialog below it.
  run.wait(1);
  tapFor(1);
  CHECK(shown() == "");
}

TEST_CASE_FIXTURE(Game, "a question that other dialogs leave no room for is answered, too") {
  dialog("CrateDialog")->ShowDialog();
  run.wait(0.3);
  heard();
  dialog("SlowDialog")->ShowDialog();
  dynamic_cast<CrateDialog&>(*dialog("CrateDialog")).makeSure();
  // SlowDialog is still fading in, so the question finds no place. It must answer no by itself, or
  // hearAnswer() would wait for good.
  run.wait(3);
  CHECK(heard() == "no ");
}

TEST_CASE_FIXTURE(Game, "a dialog that hangs doesn't let others be closed long afterwards") {
  dialog("SlowDialog")->ShowDialog();
  gui->HideAllDialogs();
  // Waits beyond the end of the fade. The request to hide was given up and logged by then, and
  // mustn't be carried out late.
  run.wait(12);
  CHECK(shown() == "S");
  CHECK(problems().find("can't hide dialogs") != std::string::npos);
}

TEST_CASE_FIXTURE(Game, "while a window waits for the server nothing can be pressed, and then all lives again") {
  dialog("CrateDialog")->ShowDialog();
  run.wait(0.3);
  heard();
  run.tap("Send");
  CHECK(heard() == "send ");
  // A point inside the button, 200 by 60 pixels from its corner, for a tap on the spot while the
  // waiting cover lies over it.
  Vector2 middle = engine.scenes.find("Windows")->find("Send")->rect()->worldCorners()[0].xy() + Vector2{200, 60};
  run.tap(middle);
  run.key(Key::Back);
  run.wait(0.3);
  CHECK(heard() == "");
  CHECK(shown() == "C");
  // Together with the 0.3 seconds above this passes the one second in send(), so its exception is
  // logged and its wait is over.
  run.wait(1);
  CHECK(log.has("the server is gone"));
  run.tap("Send");
  CHECK(heard() == "send ");
  run.wait(1.5);

  GUIMenu& menu = *gui->menu();
  auto sign = [&] { return menu.object().find("Waiting/Sign")->get<Group>()->alpha(); };
  menu.addWait(1);
  // Waiting shows its sign after 0.5 seconds and fades it in for 0.2, so at 0.6 it is about
  // halfway.
  run.wait(0.6);  // the waiting sign begins to appear
  CHECK(sign() > 0);
  menu.addWait(-1);
  // Ending one wait and beginning another at once must start the patience anew. After 0.3 seconds
  // the sign is still at 0, which also shows that the old fade was stopped.
  menu.addWait(1);
  run.wait(0.3);
  CHECK(sign() == 0);
  menu.addWait(-1);
}

TEST_CASE_FIXTURE(Game, "a screen brings its widgets, and those that the next one shares stay") {
  GUIMenu& menu = *gui->menu();
  menu.open("HomeScreen");
  run.wait(0.3);
  CHECK(order() == "HomeScreen Ways Purse ");
  menu.open("ShopScreen");
  menu.open("HomeScreen");  // refused: only one change runs at a time
  CHECK(log.problems.size() == 1);
  run.wait(0.3);
  CHECK(order() == "ShopScreen Purse ");
  const Rect& purse = *engine.scenes.find("Windows")->find("Purse")->rect();
  const float height = purse.anchoredPosition().y;
  Screen::get().unsafe.top = 80;  // a camera in the middle of the upper edge
  Screen::get().resized();
  CHECK(purse.anchoredPosition().y == height - 40);  // anchored halfway up, it moves by half as much
  Screen::get().unsafe.top = 0;
  Screen::get().resized();
  CHECK(purse.anchoredPosition().y == height);
  dialog("ADialog")->ShowDialog();
  menu.open("HomeScreen");
  // Short enough that the change is still running. FastForwardShowScreen() finishes it, so the
  // next open() isn't refused as above.
  run.wait(0.05);
  gui->FastForwardShowScreen();
  menu.open("ShopScreen");
  gui->FastForwardShowScreen();
  run.wait(0.1);
  menu.open("HomeScreen");  // the widget Ways was still fading out
  run.wait(0.5);
  CHECK(order() == "HomeScreen Ways Purse ADialog ");

  engine.scenes.unload(*engine.scenes.find("Windows"));
  // The module outlives the scene, so it must forget the screen that went with it and be ready for
  // another change.
  CHECK(!gui->currentScreen);
  CHECK(gui->isScreenStateMachineInIdleState());
}

TEST_CASE_FIXTURE(Game, "a screen takes the place of another one whose scene goes in the middle of the change") {
  gui->menu()->open("ShopScreen");
  run.wait(0.3);
  folder.write("Home.scene", "Home Canvas + Scene + SceneInstaller\n  Menu fill GUIMenu\n");
  Project::current().container().get<SceneLoader>().LoadScenes({"Home"});
  run.wait(0.1);
  // The new screen goes into the menu of Home, the scene loaded last, and so survives when Windows
  // is unloaded with the screen that is leaving.
  gui->menu()->open("HomeScreen");
  engine.scenes.unload(*engine.scenes.find("Windows"));
  run.wait(0.3);
  REQUIRE(gui->currentScreen);
  CHECK(gui->currentScreen->object().name() == "HomeScreen");
  // Both screens share Purse, but the one in use went with Windows. HomeScreen must still have one
  // in its own menu.
  CHECK(order() == "HomeScreen Ways Purse ");
}

struct Spark : Component, IPooledObject {
  // Marks an instance: a spark with 1 flight was used before, and one with 0 is new.
  int flights = 0;
};
COMPONENT(Spark)

TEST_CASE_FIXTURE(Game, "parts that a window gives back are used again, below any other") {
  folder.write("Spark.template", "Spark 10x10\n");
  auto& pool = *gui->menu()->get<GuiPool>();
  Object &one = dialog("ADialog")->object(), &other = dialog("BDialog")->object();
  auto* spark = pool.Rent<Spark>(&one);
  spark->flights++;
  pool.Return(spark);
  CHECK(!spark->object().isSwitchedOn());
  CHECK(pool.Rent<Spark>(&other) == spark);
  CHECK(spark->object().parent() == &other);
  CHECK(pool.Rent<Spark>(&other)->flights == 0);  // the first instance is still rented, so this is another one
  // Both rented sparks lie below this object and go with it. The pool mustn't hand them out again,
  // so the next one has 0 flights.
  other.destroy();
  CHECK(pool.Rent<Spark>(&one)->flights == 0);
  CHECK(problems() == "");
}

TEST_CASE("a link opens pages and mail addresses, and nothing else") {
  struct Row {
    const char *link, *address;
  };
  // An address without a scheme gets https, while http and mailto stay as they are. The rest, even
  // the bare word guestbook, gives an empty address.
  for (auto& row :
       {Row{"example.org/rules", "https://example.org/rules"}, Row{"http://example.org", "http://example.org"},
        Row{"mailto:help@example.org", "mailto:help@example.org"}, Row{"file:///etc/passwd", ""},
        Row{"javascript:alert(1)", ""}, Row{"guestbook", ""}, Row{"", ""}})
    CHECK(TextWithLink::addressOf(row.link) == row.address);
}

TEST_CASE_FIXTURE(Game, "a window opens with the tab that it was left with") {
  dialog("TabsDialog")->ShowDialog();
  run.wait(0.3);
  CHECK(heard() == "first ");
  run.tap("TabButtons/Two");
  run.wait(0.3);
  // The new tab connects its events before the old one disconnects.
  CHECK(heard() == "second /first ");
  run.key(Key::Back);
  run.wait(0.3);
  CHECK(heard() == "/second ");
  dialog("TabsDialog")->ShowDialog();
  run.wait(0.3);
  CHECK(heard() == "second ");
  run.key(Key::Back);
  run.wait(0.3);
  CHECK(heard() == "/second ");
  // The dialog is closed now, so choosing a tab must neither connect it yet nor end the other one
  // again: only "first " is heard after opening.
  dialog("TabsDialog")->get<GUITabs>()->OpenTab(0);  // code that opens the window may choose another tab
  dialog("TabsDialog")->ShowDialog();
  run.wait(0.3);
  CHECK(heard() == "first ");
  run.drag({700, 960}, {400, 960}, 0.2);  // a swipe leads to the next tab
  run.wait(0.3);
  CHECK(heard() == "second /first ");
  CHECK(problems() == "");
}

}  // namespace QV::Gui
