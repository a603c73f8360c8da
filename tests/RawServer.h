/*
 * Gives tests a plain TCP server on the loopback address, with a function deciding what happens on
 * each connection. The constructor listens and fills in the url before the thread starts.
 */
#pragma once
#include <arpa/inet.h>
#include <fmt/format.h>
#include <sys/socket.h>
#include <unistd.h>

#include <functional>
#include <string>
#include <thread>

// Accepts connections one after the other and passes them to a function. Without one, connections are never accepted.
class RawServer {
public:
    explicit RawServer(std::function<void(int connection)> serve) : socket_(::socket(AF_INET, SOCK_STREAM, 0)) {
        // The port stays 0, so the system picks a free one, which getsockname then reports.
        sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
        socklen_t size = sizeof address;
        ::bind(socket_, reinterpret_cast<sockaddr*>(&address), size);
        ::getsockname(socket_, reinterpret_cast<sockaddr*>(&address), &size);
        ::listen(socket_, 5);
        port = ntohs(address.sin_port);
        url = fmt::format("http://127.0.0.1:{}/", port);
        if (!serve) return;
        thread_ = std::thread([this, serve = std::move(serve)] {
            for (int connection; (connection = ::accept(socket_, nullptr, nullptr)) >= 0; ::close(connection)) {
                // The timeout ends a read on a silent client after two seconds.
                const timeval patience{.tv_sec = 2};
                ::setsockopt(connection, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
                // The loop closes the connection afterwards, so the function must not.
                serve(connection);
            }
        });
    }
    // The shutdown makes the waiting accept fail, which ends the thread; without it, join would
    // hang.
    ~RawServer() {
        ::shutdown(socket_, SHUT_RDWR);
        if (thread_.joinable()) thread_.join();
        ::close(socket_);
    }
    std::string url;
    int port;

private:
    int socket_;
    std::thread thread_;
};
