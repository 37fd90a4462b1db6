#include "framework/modules/LogModule.h"

#include <atomic>
#include <condition_variable>
#include <deque>
#include <filesystem>
#include <fstream>
#include <mutex>
#include <thread>

#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "engine/core/Time.h"
#include "tools/json/json.h"

namespace Corvane::Core {

COMPONENT(LogModule)

namespace {
struct LogEntry {
  engine::LogLevel type;
  std::string message, stackTrace;
  int64_t frameCount;
  float timestamp;

  std::string json() const {
    nlohmann::ordered_json json{{"type", nameOf(type)},
                                {"message", message},
                                {"stackTrace", stackTrace},
                                {"frameCount", frameCount},
                                {"timestamp", timestamp}};
    return json.dump(-1, ' ', false, nlohmann::json::error_handler_t::replace);
  }
};

// The log of a run that was killed, or crashed, lacks its last bracket.
bool isClosed(const std::string& file) {
  std::ifstream in(file, std::ios::ate);
  const auto size = in.tellg();
  char end[2] = {};
  return !in || size < 2 || (in.seekg(-2, std::ios::end).read(end, 2) && end[0] == '\n' && end[1] == ']');
}

// Keeps the last run's log as log-before.txt. If that run crashed or was killed, its log stays there until it was sent,
// or until another run ends like that.
void keepFormer() {
  const std::string last = LogModule::allLogsPath(), former = LogModule::formerLogPath();
  std::error_code missing;
  if (!isClosed(last) || isClosed(former)) std::filesystem::rename(last, former, missing);
}

// Logging only queues a line. A thread of its own writes the queued lines, about a hundred times a second.
class LogWriter {
 public:
  explicit LogWriter(std::string file)
      : m_File(std::move(file)), m_Out(m_File, std::ios::trunc), m_MainThread(std::this_thread::get_id()) {
    m_Out << "[" << std::flush;
    m_Listener = engine::addLogListener(LogModule::HandleLog);
    m_Thread = std::thread([this] { run(); });
  }
  ~LogWriter() {
    engine::removeLogListener(m_Listener);
    m_IsOver = true;
    m_Thread.join();
    writeWaiting();
    if (m_Count > 0) m_Out << "]" << std::flush;
  }

  // The frame and the game's time belong to the main thread; other threads use the values that it noted last.
  void noteFrame() {
    m_FrameCount = engine::Time::frame();
    m_Time = float(engine::Time::now());
  }

  void queue(LogEntry entry) {
    if (std::this_thread::get_id() == m_MainThread) noteFrame();
    entry.frameCount = m_FrameCount;
    entry.timestamp = m_Time;
    std::lock_guard lock(m_QueueMutex);
    m_Queue.push_back(std::move(entry));
  }

  void copyTo(const std::string& target, int maxCount) {
    writeWaiting();  // the latest lines are what matters
    std::lock_guard lock(m_FileMutex);
    std::ifstream all(m_File);
    std::ofstream out(target, std::ios::trunc);
    const std::string before = lastWords();
    out << "[" << before;
    std::string line;
    for (int i = 0; std::getline(all, line); i++) {  // each line begins with a bracket or a comma
      if (i == 0) out << (before.empty() || m_Count == 0 ? "" : ",") << line.substr(1) << "\n";
      else if (i > m_Count - maxCount) out << line << "\n";
    }
    out << "]" << std::flush;
    if (!all.eof() || !out) throw std::runtime_error("can't write " + target);
  }

 private:
  // The last lines of the run before, if it had no proper end. The very last one may be incomplete.
  static std::string lastWords() {
    constexpr size_t MOST = 100;  // lines
    if (isClosed(LogModule::formerLogPath())) return "";
    std::ifstream former(LogModule::formerLogPath());
    std::deque<std::string> last;
    for (std::string line; std::getline(former, line);) {
      last.push_back(std::move(line));
      if (last.size() > MOST) last.pop_front();
    }
    std::string all;
    for (const std::string& line : last)
      if (line.size() > 1 && nlohmann::json::accept(line.substr(1))) all += line.substr(1) + "\n,";
    return all + LogEntry{engine::LogLevel::Log, "#LOG# Here the run before ended, without a word", "", 0, 0}.json() +
           "\n";
  }

  static constexpr size_t MOST_WAITING = 10000;  // lines kept while the disk is full; the oldest are dropped

  void run() {
    while (!m_IsOver) {
      writeWaiting();
      std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
  }

  void writeWaiting() {
    std::lock_guard lock(m_FileMutex);
    {
      std::lock_guard queueLock(m_QueueMutex);
      m_Waiting.insert(m_Waiting.end(), std::make_move_iterator(m_Queue.begin()),
                       std::make_move_iterator(m_Queue.end()));
      m_Queue.clear();
    }
    while (!m_Waiting.empty() && write(m_Waiting.front())) m_Waiting.pop_front();
    while (m_Waiting.size() > MOST_WAITING) m_Waiting.pop_front();
  }

  // After a failure the file is cut back to its last whole line, and the entry tried again the next time.
  bool write(const LogEntry& entry) {
    std::error_code error;
    if (!m_Out) {
      std::filesystem::resize_file(m_File, m_Size, error);
      m_Out = std::ofstream(m_File, std::ios::app);
    }
    std::string line = (m_Count ? "," : "") + entry.json() + "\n";
    m_Out << line << std::flush;
    if (!m_Out) return false;
    m_Size += line.size();
    m_Count++;
    return true;
  }

  std::string m_File;
  std::ofstream m_Out;
  size_t m_Size = 1;
  int m_Count = 0;  // entries in the file
  std::deque<LogEntry> m_Waiting;
  std::mutex m_FileMutex;  // guards the five members above
  std::vector<LogEntry> m_Queue;
  std::mutex m_QueueMutex;
  std::thread::id m_MainThread;
  std::atomic<int64_t> m_FrameCount = 0;
  std::atomic<float> m_Time = 0;
  std::atomic<bool> m_IsOver = false;
  std::thread m_Thread;
  int m_Listener;
};

std::mutex s_WriterMutex;
std::shared_ptr<LogWriter> s_Writer;
std::shared_ptr<LogWriter> writer() {
  std::lock_guard lock(s_WriterMutex);
  return s_Writer;
}
}  // namespace

std::string LogModule::allLogsPath() { return engine::Device::get().dataFolder + "/log.txt"; }
std::string LogModule::formerLogPath() { return engine::Device::get().dataFolder + "/log-before.txt"; }
std::string LogModule::logsPath() { return engine::Device::get().dataFolder + "/currentLogs.json"; }

void LogModule::StaticInit() {
  staticEnd();
  keepFormer();
  auto started = std::make_shared<LogWriter>(allLogsPath());
  std::lock_guard lock(s_WriterMutex);
  s_Writer = std::move(started);
}

void LogModule::staticEnd() {
  std::unique_lock lock(s_WriterMutex);
  auto ended = std::exchange(s_Writer, nullptr);
  lock.unlock();
}

void LogModule::formerIsSent() {
  if (!isClosed(formerLogPath())) std::ofstream(formerLogPath(), std::ios::app) << "\n]";
}

void LogModule::HandleLog(std::string_view text, std::string_view stackTrace, engine::LogLevel type) {
  LogEntry entry{type, std::string(text), std::string(stackTrace), 0, 0};
  std::lock_guard lock(s_WriterMutex);  // a copy of s_Writer would keep the log open if staticEnd() came just now
  if (s_Writer) s_Writer->queue(std::move(entry));
}

void LogModule::Log(std::string_view text, std::string_view stackTrace) {
  HandleLog(text, stackTrace, engine::LogLevel::Log);
}

void LogModule::onFrame() {
  if (auto log = writer()) log->noteFrame();
}

engine::Task<> LogModule::CreateLogFile() {
  if (auto log = writer()) log->copyTo(logsPath(), m_MaxLogEntryCount);
  co_return;
}

}  // namespace Corvane::Core
