// Test files in one browser share its storage, so each starts by clearing it.
localStorage.clear();
sessionStorage.clear();
