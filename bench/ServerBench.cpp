// How long a player waits for a request that writes to the account, beside others who are busy, slow or mean. The
// server is the real program, on the loopback address and with its accounts on the disk; the floor is "nobody".
//
//   build/benchmarks --benchmark_filter=Beside          HARROWFEN_SERVER names another build of the server
#include <benchmark/benchmark.h>
#include <spawn.h>
#include <sys/wait.h>

#include <csignal>
#include <fstream>
#include <list>
#include <nlohmann/json.hpp>
#include <thread>

#include "core/AESCryptor.h"
#include "engine/Runtime.h"
#include "engine/files/Resources.h"
#include "engine/files/Settings.h"
#include "server/Database.h"
#include "server/PubFrame.h"
#include "server/Time.h"
#include "support/Folder.h"
#include "support/RawLine.h"

namespace server_bench {

using namespace std::chrono_literals;
using Wall = std::chrono::steady_clock;

constexpr auto LENGTH = 4s;    // of each case
constexpr int ITEMS = 40;      // in each player's bag
constexpr int CROWD = 20'000;  // others who have played here before,
constexpr int FIRST = 10'000;  // and the id of the first

struct Host {
    Host() {
        engine::WriteFile(folder.path / "bundles/fen", std::string(32 << 20, 'b'));
        engine::WriteFile(folder.path / "log", "");
        const char* other = std::getenv("HARROWFEN_SERVER");
        const std::string program =
            other ? other : std::filesystem::read_symlink("/proc/self/exe").replace_filename("harrowfen-server");
        const std::string line = "cd " + folder.path.string() + "; exec setpriv --pdeathsig KILL " + program +
                                 " --port 0 --data . --bundles bundles --content " PROJECT_ROOT "/content >>log";
        const char* words[] = {"sh", "-c", line.c_str(), nullptr};
        if (posix_spawnp(&process, "sh", nullptr, nullptr, const_cast<char**>(words), environ) != 0)
            throw std::runtime_error("no shell");
        for (const auto end = Wall::now() + 20s; !port && Wall::now() < end; std::this_thread::sleep_for(10ms)) {
            const std::string log = engine::ReadFile(folder.path / "log");
            if (const auto at = log.find("on port"); at != log.npos)
                std::sscanf(log.c_str() + at, "on port %d, its pub on %d", &port, &pubPort);
        }
    }
    ~Host() { End(); }
    void End() {
        if (!process) return;
        kill(process, SIGKILL);
        waitpid(std::exchange(process, 0), nullptr, 0);
    }

    std::string Proc(const char* file) const { return "/proc/" + std::to_string(process) + "/" + file; }
    // Their accounts are as a newcomer's, but stand on the boards.
    void AddCrowd() {
        const int newcomer = Ask({{"name", "login"}, {"id", "newcomer"}}).value("player_id", 0);
        server::Database all(folder.path / "accounts.db", false);
        server::Database::Work work(all);
        all.Run("CREATE TEMP TABLE one AS SELECT * FROM accounts WHERE id = ?", newcomer);
        for (int id = FIRST; id < FIRST + CROWD; ++id) {
            all.Run("UPDATE one SET id = ?1, login = NULL, name = 'p' || ?1", id);
            all.Run("INSERT INTO accounts SELECT * FROM one");
        }
        for (const auto& [board, week] : {std::pair(5, 0), {5, -1}, {7, 0}, {10, 0}})
            all.Run("INSERT INTO scores SELECT ?, ?, id, ABS(RANDOM()) % 1000000 FROM accounts WHERE id >= ?", board,
                    board == 5 ? server::ThisWeek() + week : 0, FIRST);
        work.Keep();
        all.Run("PRAGMA wal_checkpoint(TRUNCATE)");
    }
    double Disk() const {  // in MB
        double bytes = 0;
        for (const auto& file : std::filesystem::directory_iterator(folder.path))
            if (file.is_regular_file()) bytes += static_cast<double>(file.file_size());
        return bytes / (1 << 20);
    }

    void ForgetMostMemory() const { std::ofstream(Proc("clear_refs")) << 5; }
    double Memory(std::string_view kind) const {  // in MB
        std::ifstream status(Proc("status"));
        for (std::string line; std::getline(status, line);)
            if (line.starts_with(kind)) return std::stod(line.substr(kind.size() + 1)) / 1024;
        return 0;
    }

    Json Ask(const Json& request) const {
        RawLine line(port);
        line.Write(RawLine::Post(cryptor.EncodeText(request.dump())));
        const std::string answer = line.ReadAll();
        if (!answer.starts_with("HTTP/1.1 200")) return Json::object();
        return Json::parse(cryptor.DecodeText(answer.substr(answer.find("\r\n\r\n") + 4)));
    }

    const engine::Runtime runtime{{.content = PROJECT_ROOT "/content"}};
    const AESCryptor cryptor{engine::Settings::Current().Text("rest_cipher_key"),
                             engine::Settings::Current().Text("rest_cipher_iv")};
    const Folder folder;
    int process = 0, port = 0, pubPort = 0;
};

struct Player {
    Player(const Host& host, const std::string& secret)
        : host(host), login(host.Ask({{"name", "login"}, {"id", secret}})) {
        Json items = Json::array();
        for (int slot = 0; slot < ITEMS; ++slot) items.push_back(Found(slot));
        Win({{"added_items", items}});
    }
    Json Found(int slot) {
        return {{"c", 1}, {"ud", ++found}, {"id", 41001}, {"t", "MA"}, {"lo", "NB"}, {"si", slot}, {"n", true}};
    }
    Json Request(const char* name, const Json& fields = Json::object()) {
        Json request = {{"name", name},
                        {"player_id", login["player_id"]},
                        {"player_instance_id", login["player_instance_id"]},
                        {"pindex", ++requests}};
        request.update(fields);
        return request;
    }
    bool Ask(const char* name, const Json& fields = Json::object()) {
        return host.Ask(Request(name, fields)).value("is_success", false);
    }
    bool Win(const Json& won = {{"added_gold", 1}}) { return Ask("userlog_sync", won); }

    const Host& host;
    Json login;
    int requests = 0, found = 0;
};

// What another client does, again and again.
using Deed = void (*)(const Host& host, Player& self);

constexpr const char *SAME = "127.0.0.1", *OTHER = "127.0.0.2", *THIRD = "127.0.0.3";  // addresses

void Stay(int port, int connections, const std::string& said, const char* from = SAME, const char* alsoFrom = SAME) {
    std::list<RawLine> lines;
    while (std::ssize(lines) < connections) lines.emplace_back(port, lines.size() % 2 ? from : alsoFrom).Write(said);
    std::this_thread::sleep_for(1s);
}
// In waves, each request over a line of its own.
void Throng(const Host& host, const char* from, const std::function<Json()>& next) {
    for (int wave = 0; wave < 20; ++wave) {
        std::list<RawLine> lines;
        while (lines.size() < 120)
            lines.emplace_back(host.port, from).Write(RawLine::Post(host.cryptor.EncodeText(next().dump())));
        for (RawLine& line : lines) line.ReadAll();
    }
}
void Say(const Host& host, const std::string& bytes) {
    RawLine line(host.port);
    if (line.Write(bytes)) line.ReadAll();
}
std::string Repeated(std::string_view part, std::size_t size) {
    std::string all;
    while (all.size() < size) all += part;
    return all;
}
void SayLists(const Host& host, std::size_t size) {
    Say(host, RawLine::Post(host.cryptor.EncodeText(R"({"name":"version","a":[)" + Repeated("{},", size) + "{}]}")));
}

void Busy(const Host&, Player& self) { self.Win(); }
void HalfARequest(const Host& host, Player&) { Stay(host.port, 1, RawLine::Post("0123456789").substr(0, 45)); }
void SixSilent(const Host& host, Player&) { Stay(host.port, 6, ""); }
void ManySilent(const Host& host, Player&) { Stay(host.port, 300, ""); }
void ManySilentInThePub(const Host& host, Player&) { Stay(host.pubPort, 300, ""); }
void TooManyLists(const Host& host, Player&) { SayLists(host, 300'000); }
void MostListsAllowed(const Host& host, Player&) { SayLists(host, 54'000); }
void SlowReaders(const Host& host, Player&) { Stay(host.port, 256, RawLine::Get("/bundles/1/fen"), OTHER, THIRD); }
void FastDownload(const Host& host, Player&) { Say(host, RawLine::Get("/bundles/1/fen")); }

void SlowDownload(const Host& host, Player&) {
    RawLine line(host.port);
    line.Write(RawLine::Get("/bundles/1/fen"));
    for (const auto end = Wall::now() + LENGTH; Wall::now() < end && !line.Read().empty();)
        std::this_thread::sleep_for(20ms);
}

void HugeHead(const Host& host, Player&) {
    static const std::string head =
        "GET / HTTP/1.1\r\n" + Repeated("Header: " + std::string(100, 'x') + "\r\n", 27 << 20);
    Say(host, head + "\r\n");
}

std::string PubLogin(int player) {
    BinaryWriter login;
    for (const int number : {player, 0}) login.Write(number);
    return server::Frame{1, login.Bytes()}.Bytes(1);
}

void ChatFlood(const Host& host, Player& self) {
    BinaryWriter chat;
    for (const std::size_t length : {2, 200}) server::WriteText(chat, std::string(length, 'x'));
    chat.Write(std::uint8_t{0});
    RawLine(host.pubPort)
        .Write(PubLogin(self.login["player_id"]) + Repeated(server::Frame{1010, chat.Bytes()}.Bytes(2), 4 << 20));
}

Json Finds(Player& self) {
    Json items = Json::array();
    while (items.size() < 2500) items.push_back(self.Found(0));
    return {{"added_items", items}};
}
void ManyFinds(const Host&, Player& self) { self.Win(Finds(self)); }
void ManyFindsAtOnce(const Host& host, Player& self) {
    Throng(host, OTHER, [&] { return self.Request("userlog_sync", Finds(self)); });
}
void LongNames(const Host&, Player& self) {
    Json item = self.Found(0);
    item["pa"][std::string(350'000, ' ') + "1"] = 1;
    self.Win({{"added_items", {item}}});
}
void OddEntries(const Host&, Player& self) { self.Win({{"dropped_items", std::vector<Json>(18'000, Json::object())}}); }

void Fill(Player& self) {  // with as much as an account can hold
    const std::vector<int> ids(9000, 2'000'000'000);
    const Json quest = {{"id", 1001}, {"objectives", {{"complete_ids", ids}, {"progresses", Json::array()}}}};
    self.Ask("quest_sync", {{"quest_info", {{"complete_quest_ids", ids}, {"ongoing_quests", {quest, quest, quest}}}}});
    Json passives;
    for (int i = 0; i < 20; ++i) passives[std::to_string(2'000'000'000 + i)] = 1.123456789012345;
    Json items = Json::array();
    for (int slot = 0; slot < 300; ++slot) items.emplace_back(self.Found(slot))["pa"] = passives;
    self.Win({{"added_items", items}});
}
void FullAccount(const Host& host, Player& self) {
    Fill(self);
    const Json shown = {{"name", "show_player"}, {"show_player_id", self.login["player_id"]}};
    Throng(host, SAME, [&, even = false]() mutable { return (even = !even) ? self.Request("data_all_get") : shown; });
}
void AskedAgain(const Host& host, Player& self) {
    Fill(self);
    const Json question = self.Request("data_all_get");
    host.Ask(question);
    Throng(host, OTHER, [&] { return question; });
}
void SameQuestion(const Host&, Player& self) { self.Ask("data_all_get"); }
void Rankings(const Host&, Player& self) {
    self.Ask("get_ranking", {{"type", 5}});
    self.Ask("enter_level", {{"mode", 3}});
}

// Half of the crowd looks into the pub, one after another, and then somebody takes many steps.
constexpr int VISITORS = 8;
void PubVisits(const Host& host, Player& self) {
    const int id = self.login["player_id"];
    for (int player = FIRST + id % VISITORS; player < FIRST + CROWD / 2; player += VISITORS) {
        RawLine line(host.pubPort);
        if (!line.Write(PubLogin(player)) || line.Read().empty()) return;
    }
    BinaryWriter enter, left, right;
    for (const int number : {id, 10010}) enter.Write(number);
    server::WriteText(enter, "");
    for (const int number : {5, 1, 1, 4}) enter.Write(number);
    for (int list = 0; list < 2; ++list) server::WriteList(enter, {});
    for (const int number : {id, 1, 1, 2}) right.Write(number);
    for (const int number : {id, 2, 1, 6}) left.Write(number);
    RawLine line(host.pubPort);
    line.Write(
        PubLogin(id) + server::Frame{1100, enter.Bytes()}.Bytes(2) +
        Repeated(server::Frame{1200, right.Bytes()}.Bytes(3) + server::Frame{1200, left.Bytes()}.Bytes(4), 52 * 450));
    std::this_thread::sleep_for(1s);
}

void Beside(benchmark::State& state, int clients, Deed deed, std::size_t length = 0) {
    Host host;
    if (!host.port) return state.SkipWithError("the server hasn't started");
    Player player(host, "player");
    std::list<Player> others;
    while (std::ssize(others) < clients) others.emplace_back(host, std::to_string(others.size()));

    host.AddCrowd();

    host.ForgetMostMemory();
    const double memory = host.Memory("VmRSS"), disk = host.Disk();
    const auto end = Wall::now() + LENGTH;
    std::vector<std::jthread> threads;
    for (Player& other : others) {
        threads.emplace_back([&] {
            while (Wall::now() < end) deed(host, other);
        });
    }
    std::vector<double> waits;
    int failed = 0;
    for (auto _ : state) {
        do {
            std::this_thread::sleep_for(10ms);
            const auto start = Wall::now();
            failed += !player.Win({{"added_gold", 1}, {"more", std::string(length, 'x')}});
            waits.push_back(std::chrono::duration<double, std::milli>(Wall::now() - start).count());
        } while (Wall::now() < end);
        std::ranges::sort(waits);
        state.SetIterationTime(waits[waits.size() / 2] / 1000);
    }
    state.counters["grown_MB"] = host.Memory("VmHWM") - memory;
    state.counters["left_MB"] = host.Disk() - disk;
    host.End();
    threads.clear();

    int requests = player.requests - 1;
    for (const Player& other : others) requests += other.requests - 1;
    state.counters["worst_ms"] = waits.back();
    state.counters["failed"] = failed;
    state.counters["writes_per_s"] = requests / std::chrono::duration<double>(LENGTH).count();
}

#define BESIDE(name, ...) \
    BENCHMARK_CAPTURE(Beside, name, __VA_ARGS__)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond)

BESIDE(nobody, 0, Busy);
BESIDE(8_busy_players, 8, Busy);
BESIDE(64_busy_players, 64, Busy);
BESIDE(half_a_request, 1, HalfARequest);
BESIDE(6_silent, 1, SixSilent);
BESIDE(300_silent, 1, ManySilent);
BESIDE(slow_download, 1, SlowDownload);
BESIDE(256_slow_readers, 1, SlowReaders);
BESIDE(fast_download, 1, FastDownload);
BESIDE(too_many_lists, 1, TooManyLists);
BESIDE(most_lists_allowed, 1, MostListsAllowed);
BESIDE(huge_head, 1, HugeHead);
BESIDE(chat_flood, 1, ChatFlood);
BESIDE(300_silent_in_the_pub, 1, ManySilentInThePub);
BESIDE(many_finds, 1, ManyFinds);
BESIDE(many_finds_at_once, 1, ManyFindsAtOnce, 8000);  // and the player has found a lot as well
BESIDE(long_names, 1, LongNames);
BESIDE(odd_entries, 1, OddEntries);
BESIDE(full_account, 1, FullAccount);
BESIDE(asked_again, 1, AskedAgain);
BESIDE(same_question, 1, SameQuestion);
BESIDE(rankings, 1, Rankings);
BESIDE(pub_visits, VISITORS, PubVisits);

}  // namespace server_bench
