#pragma once

// The library asks for features of the standard library before it includes any of it. Files that disagree on them
// would free each other's memory wrongly.
#include <version>

#include <asio/buffer.hpp>
#include <asio/executor_work_guard.hpp>
#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/post.hpp>
#include <asio/steady_timer.hpp>
#include <asio/write.hpp>
