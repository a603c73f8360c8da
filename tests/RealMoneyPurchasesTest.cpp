#include "data/Player.h"
#include "engine/Settings.h"
#include "game/Core/Platform.h"
#include "game/Core/RealMoneyPurchases.h"
#include "net/ConnectionDetails.h"
#include "tests/TestGame.h"

namespace {

// The first page creates an order, the second asks for its state. sent() compares them with the
// end of the request path.
constexpr const char *ordering = "generateOrder.php", *asking = "queryOrder";

class RealMoneyPurchasesTest : public testing::Test {
protected:
    // Records the orders instead of opening a payment page, and lets the tests report payments
    // themselves.
    struct Phone : Platform {
        void startPayment(const Json& order) override { orders.push_back(order); }
        using Platform::reportPayment;
        std::vector<Json> orders;
    };
    RealMoneyPurchasesTest() {
        game.show<Scene>();
        auto owned = std::make_unique<Phone>();
        // The pointer is taken before the ownership passes on. It is valid until another platform
        // is set, so tests that do so must replace it too.
        phone = owned.get();
        setPlatform(std::move(owned));
        enter("zhang");
    }
    // Acts out a login. Polling resumes last, because which orders are checked depends on the
    // account set before.
    static void enter(const char* account) {
        player().clearModelsAndLoadRole(
            Json::parse(R"({"1": {"id": 5, "name": "云 & 客", "level": 9, "vip": 2, "gold": 70}})"));
        connectionDetails().gameServerId = 7;
        player().loginDetails = {.account = account, .loginOrRoleName = "云 & 客"};
        realMoneyPurchases().resumePollingOpenOrders();
    }
    // Keeps the order of arrival, so the tests find the first request at the front and the latest
    // at the back.
    std::vector<Json> sent(std::string_view page) const {
        std::vector<Json> all;
        for (const auto& request : servers.receivedRequests())
            if (request.path.ends_with(page)) all.push_back(request.values);
        return all;
    }

    // The game's options use the servers and the folder, so both are declared first. They are also
    // destroyed after the game.
    StandinServers servers;
    const TemporaryFolder data;
    TestGame game{LaunchOptions{.dataFolder = data, .serverUrlOverride = servers.url()}};
    Phone* phone;
    const Product pack{.productId = "1_3", .name = "60元宝", .priceYuan = 6, .goldAmount = 60};
};

}  // namespace

TEST_F(RealMoneyPurchasesTest, OrdersArePaidOnceAndCheckedUntilThePaymentArrives) {
    // The callbacks append, so a second call would show up as "A7A7".
    std::string ordered, arrived;
    const auto buy = [&] {
        realMoneyPurchases().buy(
            pack, [&](const std::string& order) { ordered += order; },
            [&](const std::string& order) { arrived += order; });
    };
    // A code of 3 still counts as an order, as does 0 in other tests. A negative code or an empty
    // order number does not.
    servers.setReply(ordering, R"({"errCode": 3, "rtnObj": {"orderId": "A7"}})");
    // The second call comes before the reply to the first and the third before the payment page
    // opens. Both must be turned away, leaving one order.
    buy();
    buy();
    game.seconds(0.3);
    buy();  // The payment page is about to open.
    game.seconds(0.3);
    ASSERT_EQ(sent(ordering).size(), 1u);
    ASSERT_EQ(phone->orders.size(), 1u);
    EXPECT_EQ(ordered, "A7");
    EXPECT_TRUE(game.sees("上一笔付款还没有完成"));
    EXPECT_EQ(sent(ordering)[0]["rolename"].toString(), "云 & 客");
    EXPECT_EQ(phone->orders[0]["orderId"].toString(), "A7");
    EXPECT_EQ(phone->orders[0]["roleName"].toString(), "云 & 客");
    EXPECT_EQ(phone->orders[0]["balance"].toInt(), 70);

    // Status 1 leaves the order open and the questions go on; status 2 ends them with the arrival.
    servers.setReply(asking, R"({"err": "", "rtnObj": {"status": "1"}})");
    phone->reportPayment("success|A7");
    phone->reportPayment("success|A7");  // Shops may report a payment twice.
    game.seconds(1);
    EXPECT_EQ(sent(asking).size(), 1u);
    // A lost connection says nothing about the payment, so polling must continue and nothing may
    // arrive.
    servers.setReply(asking, "#cut");
    game.seconds(6);
    EXPECT_GT(sent(asking).size(), 1u);
    EXPECT_EQ(arrived, "");
    servers.setReply(asking, R"({"err": "", "rtnObj": {"status": "2"}})");
    game.seconds(12);
    EXPECT_EQ(arrived, "A7");
    // After the arrival the number of questions must stay the same for a whole minute.
    const std::size_t asked = sent(asking).size();
    game.seconds(60);
    EXPECT_EQ(sent(asking).size(), asked);
    EXPECT_EQ(sent(asking)[0].toJson(), R"({"token":"A7","tokentype":"1"})");
}

TEST_F(RealMoneyPurchasesTest, FailedOrdersChargeNothingAndCanBeRepeated) {
    // The cases are a lost connection, a server error, an unreadable reply, a negative code and an
    // empty order number.
    for (const char* trouble : {"#cut", "#status 500", "#garbage", R"({"errCode": -1, "rtnObj": {"orderId": "A"}})",
                                R"({"errCode": 0, "rtnObj": {"orderId": ""}})"}) {
        SCOPED_TRACE(trouble);
        // Clears the requests of the case before, so that the count below starts from zero. It has
        // to come before setReply.
        servers.reset();
        servers.setReply(ordering, trouble);
        realMoneyPurchases().buy(pack);
        game.seconds(0.3);
        EXPECT_TRUE(game.sees("尚未扣款"));
        EXPECT_EQ(sent(ordering).size(), 1u);
        game.seconds(3);
    }
    EXPECT_TRUE(phone->orders.empty());
}

TEST(RealMoneyPurchases, OrdersWithoutANetworkOfferToTryAgain) {
    const TemporaryFolder data;
    // The ending .invalid is reserved and does not resolve, so every attempt fails without
    // reaching a server.
    TestGame game{LaunchOptions{.dataFolder = data, .serverUrlOverride = "http://nobody.invalid"}};
    game.show<Scene>();
    realMoneyPurchases().buy({.productId = "1_3", .name = "60元宝", .priceYuan = 6, .goldAmount = 60});
    // The order matters: confirming tries again, which fails and asks once more, and cancelling
    // then ends it.
    for (const char* answer : {"确定", "取消"}) {
        game.pilot.waitUntilVisible("是否重试", 20);
        game.seconds(0.5).tap(answer).seconds(0.5);
    }
    EXPECT_FALSE(game.sees("是否重试"));
}

TEST_F(RealMoneyPurchasesTest, PaymentsArriveAfterARestartOfTheProgram) {
    servers.setReply(ordering, R"({"errCode": 0, "rtnObj": {"orderId": "A7"}})");
    realMoneyPurchases().buy(pack);
    game.seconds(0.3);
    ASSERT_EQ(phone->orders.size(), 1u);

    // The order reaches this run through the shared data folder.
    TestGame next{
        LaunchOptions{.dataFolder = data, .serverUrlOverride = servers.url()}};  // The system has ended the first run.
    next.show<Scene>();
    enter("li");
    next.seconds(0.3);
    EXPECT_TRUE(sent(asking).empty()) << "orders of another account are not checked";
    // The first login of the owner finds the payment still open, the next one finds it done.
    servers.setReply(asking, R"({"err": "", "rtnObj": {"status": "1"}})");
    enter("zhang");
    next.seconds(0.3);
    servers.setReply(asking, R"({"err": "", "rtnObj": {"status": "2"}})");
    // The new balance comes with this reply, which the client must fetch after the payment has
    // arrived.
    servers.setReply("usr.playerInfo", R"({"0": "", "1": {"gold": 130}})");
    enter("zhang");
    next.seconds(0.3);
    EXPECT_TRUE(next.sees("先前的付款已经到账"));
    EXPECT_EQ(player().gold(), 130);
    enter("zhang");
    next.seconds(0.3);
    // Two logins with an open order make two questions. The third login adds none, because the
    // order is finished.
    ASSERT_EQ(sent(asking).size(), 2u);
    // The type is 0 because no report from the shop was received for this order.
    EXPECT_EQ(sent(asking)[0].toJson(), R"({"token":"A7","tokentype":"0"})");
}

TEST_F(RealMoneyPurchasesTest, MonthCardsCanBeBoughtAgainAfterAnUnfinishedPayment) {
    const Product card{.name = "月卡", .priceYuan = 30};
    const struct {
        const char *said, *answer;
        double later;  // in seconds after the first run
    } cases[] = {{"success|A7", R"({"err": "订单不存在"})", 0},
                 {"success|A7", R"({"err": "", "rtnObj": {"status": "1"}})", 40 * 86400.},
                 {"", R"({"err": "", "rtnObj": {"status": "1"}})", 600}};  // The program was closed during the payment.
    servers.setReply(ordering, R"({"errCode": 0, "rtnObj": {"orderId": "A7"}})");
    for (const auto& [said, answer, later] : cases) {
        SCOPED_TRACE(answer);
        // A folder for each case keeps its open order away from the others, while the two runs
        // within a case share it.
        const TemporaryFolder own;
        const auto play = [&](double now, const auto& then) {
            TestGame run{
                LaunchOptions{.dataFolder = own, .serverUrlOverride = servers.url(), .startUnixSecondsOverride = now}};
            run.show<Scene>();
            auto owned = std::make_unique<Phone>();
            // Each run sets a new Phone, so its orders count from zero and the pointer to the
            // earlier one must not be used.
            phone = owned.get();
            setPlatform(std::move(owned));
            enter("zhang");
            run.seconds(1);
            realMoneyPurchases().buy(card);
            run.seconds(1);
            then(run);
        };
        // With these replies cut, the first run cannot learn the outcome and leaves the order open
        // for the second.
        servers.setReply(asking, "#cut");
        play(1400000000, [&](TestGame& run) {
            if (*said) phone->reportPayment(said);
            run.seconds(1);
        });
        servers.setReply(asking, answer);
        // The purchase inside play must reach the payment page despite the order left behind. The
        // three second runs start 10 seconds, 40 days and 10 seconds, and 610 seconds after the
        // first.
        play(1400000010 + later, [&](TestGame&) { EXPECT_EQ(phone->orders.size(), 1u); });
    }
}

TEST_F(RealMoneyPurchasesTest, LatePaymentsArriveWhateverTheClockSays) {
    constexpr double now = 1'400'000'000, year = 365 * 86400.;
    servers.setReply(ordering, R"({"errCode": 0, "rtnObj": {"orderId": "A7"}})");
    // The clock of the second run is a year behind, a minute ahead or a year ahead, so the age of
    // the order may be negative or very large.
    for (const double later : {-year, 60., year}) {
        SCOPED_TRACE(later);
        const TemporaryFolder own;
        const auto play = [&](double date, const auto& then) {
            TestGame run{
                LaunchOptions{.dataFolder = own, .serverUrlOverride = servers.url(), .startUnixSecondsOverride = date}};
            run.show<Scene>();
            setPlatform(std::make_unique<Phone>());
            enter("zhang");
            // Set anew for every run, so that each one begins with an unpaid order.
            servers.setReply(asking, R"({"err": "", "rtnObj": {"status": "1"}})");
            then(run);
        };
        play(now, [&](TestGame& run) {
            realMoneyPurchases().buy(pack);
            run.seconds(1);
        });
        play(now + later, [&](TestGame& run) {
            // The payment stays open for a while first, which shows that the order is not given up
            // because of its date.
            run.seconds(20);
            servers.setReply(asking, R"({"err": "", "rtnObj": {"status": "2"}})");
            run.pilot.waitUntilVisible("先前的付款已经到账", 60);
        });
    }
}

TEST_F(RealMoneyPurchasesTest, PaymentsWithoutAReportFromTheShopArriveOnce) {
    servers.setReply(ordering, R"({"errCode": 0, "rtnObj": {"orderId": "A7"}})");
    servers.setReply(asking, R"({"err": "", "rtnObj": {"status": "1"}})");
    int arrived = 0;
    realMoneyPurchases().buy(pack, {}, [&](const std::string&) { ++arrived; });
    game.seconds(7);
    EXPECT_EQ(arrived, 0);
    servers.setReply(asking, R"({"err": "", "rtnObj": {"status": "2"}})");
    // The report and the regular questions can now both discover the payment, and the counter
    // proves that it is handed out once.
    phone->reportPayment("success|A7");  // The report comes late.
    game.seconds(30);
    EXPECT_EQ(arrived, 1);
}

TEST_F(RealMoneyPurchasesTest, LateReportsFromTheShopCountForTheirOwnOrder) {
    // A report with an order number counts for that order. One without a number counts for the
    // last order without an outcome: after "failed|B", a bare "success" means A. With both still
    // undecided it is given to neither, and both stay at 0.
    const struct {
        std::vector<std::string> said;
        std::map<std::string, std::string> told;  // the outcome that the servers are told for each order
    } cases[] = {{{"success|A", "failed|B"}, {{"A", "1"}, {"B", "2"}}},
                 {{"failed|B", "success"}, {{"A", "1"}, {"B", "2"}}},
                 {{"success"}, {{"A", "0"}, {"B", "0"}}}};  // It is unclear which order is meant.
    for (const auto& [said, told] : cases) {
        SCOPED_TRACE(said[0]);
        servers.reset();
        servers.setReply(asking, R"({"err": "", "rtnObj": {"status": "1"}})");
        enter("zhang");
        for (const char* order : {"A", "B"}) {
            // Doubled braces stand for literal ones in the format, so only the order number is
            // filled in.
            servers.setReply(ordering, fmt::format(R"({{"errCode": 0, "rtnObj": {{"orderId": "{}"}}}})", order));
            realMoneyPurchases().buy(pack);
            game.seconds(6);  // The payment page is still open.
        }
        for (const std::string& words : said) phone->reportPayment(words);
        game.seconds(1);
        std::map<std::string, std::string> last;
        // Later questions overwrite earlier ones, which leaves the last outcome told for each
        // order.
        for (const Json& one : sent(asking)) last[one["token"].toString()] = one["tokentype"].toString();
        EXPECT_EQ(last, told);
        // Orders still open would otherwise be resumed by enter in the next case.
        settings().remove("orders");
    }
}

TEST_F(RealMoneyPurchasesTest, PaymentOutcomesArePassedOnToTheServers) {
    const struct {
        Platform::PaymentOutcome how;
        const char* outcome;
    } cases[] = {{Platform::PaymentOutcome::Failed, "2"}, {Platform::PaymentOutcome::Cancelled, "3"}};
    for (const auto& [how, outcome] : cases) {
        servers.reset();
        // Status 0 ends the order as well: half a minute later, the question with the outcome is
        // still the only one.
        servers.setReply(asking, R"({"err": "", "rtnObj": {"status": "0"}})");
        realMoneyPurchases().buy(pack);
        game.answered();
        phone->reportPayment(how);
        game.seconds(30);
        ASSERT_EQ(sent(asking).size(), 1u);
        EXPECT_EQ(sent(asking)[0]["tokentype"].toString(), outcome);
    }
}

TEST_F(RealMoneyPurchasesTest, ProductsHaveSeparateNumbersForServersAndShops) {
    // The shop's code puts 10 before the number that the servers get: 1 becomes 101 and 10 becomes
    // 1010. The last product belongs to another group and gets 0 and 1 instead. No goldAmount is
    // set, so the expected gold does not come from there.
    const struct {
        Product goods;
        const char *number, *gold;
        int code;
        const char* type;
    } cases[] = {{{.productId = "1_1", .name = "60元宝"}, "1", "60", 101, "0"},
                 {{.productId = "1_10", .name = "6480元宝"}, "10", "6480", 1010, "0"},
                 {{.name = "月卡"}, "11", "30000", 1011, "1"},
                 {{.productId = "2_3", .name = "金"}, "0", "", 1, "0"}};
    for (const auto& c : cases) {
        realMoneyPurchases().buy(c.goods);
        // The pause lets the next purchase through, which would be turned away right after this
        // one.
        game.seconds(6);
        const Json asked = sent(ordering).back();
        EXPECT_EQ(asked["payitem"].toString(), c.number);
        EXPECT_EQ(asked["roleaddgold"].toString(), c.gold);
        EXPECT_EQ(phone->orders.back()["productCode"].toInt(), c.code);
        EXPECT_EQ(phone->orders.back()["Type"].toString(), c.type);
    }
    EXPECT_EQ(phone->orders.size(), std::size(cases));
}
