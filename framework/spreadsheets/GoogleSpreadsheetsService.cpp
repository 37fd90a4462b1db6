/*
 * Signs somebody in through the browser with OAuth 2.0 and then reads spreadsheets as JSON over
 * HTTP. signIn gets a code through BrowserReply and trades it for tokens in askForToken, which
 * keeps them in memory and in the token file; the constructor loads that file, so a later run can
 * go on without a sign-in. The reading methods build an address and pass it to get, which first
 * renews an expired access token and throws unless the reply is JSON with status 200. They then
 * turn the JSON into plain values.
 */
#include "framework/spreadsheets/GoogleSpreadsheetsService.h"

#include <filesystem>
#include <fstream>

#include "engine/core/Content.h"
#include "engine/core/Time.h"
#include "framework/basics/Cipher.h"
#include "framework/content/config/JsonRecord.h"
#include "framework/spreadsheets/BrowserReply.h"
#include "tools/json/json.h"

namespace Corvane::Core {
using nlohmann::json;
namespace fs = std::filesystem;
using Form = std::vector<std::pair<std::string, std::string>>;

JSON_RECORD(SpreadsheetTokens)

static const std::string REDIRECT = "http://127.0.0.1:" + std::to_string(GoogleSpreadsheetsService::PORT) + "/";

// Makes both the queries of addresses and the body of token requests. Only the values are encoded,
// so the names must not need it.
static std::string queryOf(const Form& form) {
  std::string text;
  for (const auto& [name, value] : form) text += (text.empty() ? "" : "&") + name + "=" + urlEncoded(value);
  return text;
}

std::string SheetInfoItem::ToString() const {
  return title + " (" + std::to_string(rowCount) + " Rows, " + std::to_string(columnCount) + " Columns)";
}

// Columns are named A, B, ... Z, AA, AB, ...
std::string SheetInfoItem::GetA1Range() const {
  std::string column;
  // There is no digit for zero here, hence the "- 1": for 28 columns the first round gives B and
  // leaves 1, the second gives A and leaves 0, so the column is AB. An unknown count of -1 is
  // treated as one column.
  for (int rest = std::max(columnCount, 1); rest > 0; rest = (rest - 1) / 26)
    column.insert(column.begin(), char('A' + (rest - 1) % 26));
  return title + "!A1:" + column + std::to_string(rowCount);
}

// ---- Signing in

GoogleSpreadsheetsService::GoogleSpreadsheetsService(GoogleCloudAppClientInfo client, std::string tokenFile)
    : m_Client(std::move(client)), m_TokenFile(std::move(tokenFile)) {
  // Without a file the tokens stay empty, and IsAuthorized is false until signIn succeeds.
  if (auto kept = engine::Content::read(m_TokenFile)) readJsonText(*kept, m_Tokens);
}

bool GoogleSpreadsheetsService::expired() const {
  return m_Tokens.accessToken.empty() || engine::Time::date() >= m_Tokens.expires;
}

// The state proves that the answer belongs to this sign-in; the verifier keeps others from turning the code into
// tokens.
engine::Task<bool> GoogleSpreadsheetsService::signIn(std::function<void(const std::string& address)> openBrowser,
                                                     Cancellation cancellation) {
  const std::string state = randomText(), verifier = randomText() + randomText();
  // Listens before the browser is opened, so that the answer can't come too early. If the port is
  // taken, this throws before a page appears.
  BrowserReply reply(PORT, state);
  // The browser only gets the challenge. The verifier stays here until the code is traded for
  // tokens.
  openBrowser(m_Client.accounts + "/o/oauth2/v2/auth?" +
              queryOf({{"client_id", m_Client.clientId},
                       {"response_type", "code"},
                       {"scope",
                        "https://www.googleapis.com/auth/spreadsheets.readonly "
                        "https://www.googleapis.com/auth/drive.metadata.readonly"},
                       {"state", state},
                       {"code_challenge", challengeFor(verifier)},
                       {"code_challenge_method", "S256"},
                       {"redirect_uri", REDIRECT}}));
  // Asking hasCome is also what accepts and answers the browser, so the wait itself keeps the
  // exchange going.
  co_await engine::until([&] { return cancellation.isCancelled() || reply.hasCome(); });
  // After a cancellation this looks once more, so an answer that has just arrived still counts.
  if (!reply.hasCome()) co_return false;
  if (reply.code().empty()) throw std::runtime_error("the sign-in was refused");
  co_await GetRefreshAndAccessToken(reply.code(), verifier);
  co_return true;
}

engine::Task<> GoogleSpreadsheetsService::GetRefreshAndAccessToken(std::string authorizationCode,
                                                                   std::string verifier) {
  // OAuth compares redirect_uri with the one in the sign-in address, so both have to use REDIRECT.
  Form form{{"grant_type", "authorization_code"},
            {"code", std::move(authorizationCode)},
            {"code_verifier", std::move(verifier)},
            {"redirect_uri", REDIRECT}};
  co_await askForToken(std::move(form));
}

engine::Task<> GoogleSpreadsheetsService::RefreshAccessToken() {
  // Costs nothing while the token is valid, so get can call it before each request.
  if (!expired()) co_return;
  if (!IsAuthorized()) throw std::runtime_error("nobody has signed in");
  Form form{{"grant_type", "refresh_token"}, {"refresh_token", m_Tokens.refreshToken}};
  co_await askForToken(std::move(form));
}

engine::Task<> GoogleSpreadsheetsService::askForToken(Form form) {
  // Both kinds of token request need the client's id and secret, so they are added here.
  form.insert(form.end(), {{"client_id", m_Client.clientId}, {"client_secret", m_Client.clientSecret}});
  HttpRequest request{.url = m_Client.accounts + "/o/oauth2/token", .body = queryOf(form), .timeOut = 30};
  HttpReply reply = co_await httpPost(std::move(request));
  // With exceptions off, a body that isn't JSON gives a value that is no object, and so ends in
  // the error below with its HTTP status.
  const json token = json::parse(reply.body, nullptr, false);
  if (reply.status != 200 || !token.is_object() || !token.contains("access_token"))
    throw std::runtime_error("there is no access: HTTP " + std::to_string(reply.status));
  m_Tokens.accessToken = token["access_token"];
  // A token received at second 1000 that lasts 3600 seconds expires at 4600. Without a duration it
  // counts as expired at once and is renewed before the next request.
  m_Tokens.expires = engine::Time::date() + token.value("expires_in", 0.0);
  // A renewal may come without a new refresh token; the old one then stays in use.
  m_Tokens.refreshToken = token.value("refresh_token", m_Tokens.refreshToken);

  fs::create_directories(fs::path(m_TokenFile).parent_path());
  // The order matters: the file is created or emptied, then closed to others, and only then
  // filled. Opening it again keeps its permissions.
  std::ofstream(m_TokenFile, std::ios::trunc).close();
  fs::permissions(m_TokenFile, fs::perms::owner_read | fs::perms::owner_write);  // before anything is in it
  std::ofstream(m_TokenFile) << jsonText(m_Tokens);
}

// ---- Reading

engine::Task<std::string> GoogleSpreadsheetsService::get(std::string url) {
  co_await RefreshAccessToken();
  // The header has to be built after the renewal, which may have replaced the access token.
  HttpRequest request{
      .url = std::move(url), .headers = {"Authorization: Bearer " + m_Tokens.accessToken}, .timeOut = 60};
  HttpReply reply = co_await httpGet(std::move(request));
  if (reply.status != 200) throw std::runtime_error("HTTP " + std::to_string(reply.status));
  // Checked here, so that the callers can parse the text without handling syntax errors.
  if (!json::accept(reply.body)) throw std::runtime_error("the answer can't be read");
  co_return reply.body;
}

std::string GoogleSpreadsheetsService::addressOf(const std::string& spreadsheetId) const {
  // The id is encoded, so that a slash in it can't lead to another path.
  return m_Client.spreadsheets + "/v4/spreadsheets/" + urlEncoded(spreadsheetId);
}

engine::Task<std::vector<SheetsListItem>> GoogleSpreadsheetsService::GetSpreadsheets(std::string filter) {
  // Google Drive leaves out files on shared drives unless both of these are set.
  const Form wanted{{"supportsAllDrives", "true"},
                    {"includeItemsFromAllDrives", "true"},
                    {"q", "mimeType = 'application/vnd.google-apps.spreadsheet' " + filter}};
  const std::string text = co_await get(m_Client.drive + "/drive/v3/files?" + queryOf(wanted));
  std::vector<SheetsListItem> files;
  // value returns a copy, which the loop keeps alive after the parsed document is gone.
  for (const json& file : json::parse(text).value("files", json::array()))
    files.push_back({file.value("id", ""), file.value("name", "")});
  co_return files;
}

engine::Task<std::vector<SheetInfoItem>> GoogleSpreadsheetsService::GetSpreadsheetInfo(std::string spreadsheetId) {
  // `fields` limits the reply to titles and sizes, so no cells are transferred.
  const std::string text =
      co_await get(addressOf(spreadsheetId) +
                   "?fields=sheets(properties/title,properties/gridProperties/rowCount,properties/gridProperties/"
                   "columnCount)");
  std::vector<SheetInfoItem> tabs;
  for (const json& sheet : json::parse(text).value("sheets", json::array())) {
    const json& tab = sheet.at("properties");
    // A tab that holds only a chart has no grid; its counts then stay at -1, for unknown.
    const json grid = tab.value("gridProperties", json::object());
    tabs.push_back({tab.value("title", ""), grid.value("rowCount", -1), grid.value("columnCount", -1)});
  }
  co_return tabs;
}

engine::Task<Spreadsheet::Lines> GoogleSpreadsheetsService::GetSheetData(std::string spreadsheetId, std::string range) {
  const std::string text = co_await get(addressOf(spreadsheetId) + "/values/" + urlEncoded(range) + "?fields=values");
  // Google leaves out "values" when the range is empty, which gives no lines. It also drops empty
  // cells at the end of a row, so lines may differ in length.
  co_return json::parse(text).value("values", Spreadsheet::Lines());
}

// Lines without a first cell are notes, and left out.
static Spreadsheet::Sheet sheetFrom(const json& tab) {
  Spreadsheet::Sheet sheet{tab.at("properties").value("title", ""), {}};
  const json grids = tab.value("data", json::array());
  if (grids.empty()) return sheet;
  // One grid is returned for each range asked for. DownloadSpreadsheet asks for none, so the first
  // holds the whole tab.
  for (const json& row : grids[0].value("rowData", json::array())) {
    std::vector<std::string> line;
    // An empty cell has no formattedValue and becomes an empty text, so that the cells after it
    // keep their column.
    for (const json& cell : row.value("values", json::array())) line.push_back(cell.value("formattedValue", ""));
    if (!line.empty() && !line[0].empty()) sheet.data.push_back(std::move(line));
  }
  return sheet;
}

engine::Task<Spreadsheet> GoogleSpreadsheetsService::DownloadSpreadsheet(std::string spreadsheetId) {
  // Fetches the cells of all tabs in a single reply.
  const std::string text = co_await get(addressOf(spreadsheetId) + "?includeGridData=true");
  Spreadsheet all;
  // Tabs without properties are skipped, because sheetFrom reads them with at, which would throw.
  for (const json& tab : json::parse(text).value("sheets", json::array()))
    if (tab.is_object() && tab.contains("properties")) all.sheets.push_back(sheetFrom(tab));
  co_return all;
}

}  // namespace Corvane::Core
