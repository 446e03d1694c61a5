// The files that one browser runs share its storage: none may find what another has left.
localStorage.clear();
sessionStorage.clear();
