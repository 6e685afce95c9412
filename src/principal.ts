import './estilos/entrada.css';
